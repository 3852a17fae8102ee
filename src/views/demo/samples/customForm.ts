/*
 * Supplies a sample form: sampleModel gives the values and sampleFields the components that edit
 * them. The two are tied by name, as each field's prop is a key of the model. Small helpers make
 * the pictures, the rules and the options.
 */
import type { FieldRule } from 'vant'
import type { FieldEntry } from '@/components/customForm/sharedProps'

/**
 * The encoding is needed for the colour: a raw # would start a fragment and cut the image off, so
 * '#9cc9f5' goes in as '%239cc9f5'.
 */
const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path fill="${color}" d="M0 0h4v4H0z"/></svg>`)}`

/**
 * A function, so that each form gets its own object and arrays and edits in one don't reach
 * another.
 */
export const sampleModel = () => ({
  switch: true,
  name: '王小明',
  age: 18,
  sex: '男',
  address: '北京',
  hobby: ['篮球', '足球'],
  desc: '喜欢运动，也喜欢记账。',
  cities: ['bj', 'sh'],
  city: '北京',
  birthday: '2023-01-01',
  upload: [
    { url: picture('#9cc9f5'), isImage: true, name: '正面' },
    { url: picture('#f5d29c'), isImage: true, name: '背面' },
  ],
})

/**
 * Spread into a field's attrs. Typed fields pass 'onBlur', so they aren't checked at each
 * keystroke; chosen ones pass 'onChange'.
 */
const required = (message: string, trigger: FieldRule['trigger']) => ({ required: true, rules: [{ required: true, message, trigger }] })
/**
 * Text and value are the same, so the model holds the label itself, such as '北京' for city.
 */
const alike = (...names: string[]) => names.map((name) => ({ text: name, value: name }))

/**
 * Label to code: cities in the model holds codes such as 'bj', unlike city.
 */
const cities = {
  北京: 'bj',
  上海: 'sh',
  广州: 'gd',
  深圳: 'sz',
  成都: 'cd',
  天津: 'tj',
  克孜勒苏柯尔克孜自治州阿图什市松他克镇: 'kezilesukeerkezizizhizhouatushishisongtakezhen',
}

/**
 * Built once and shared by whoever imports it, unlike the model. The search text of a city joins
 * label and code, as in '北京bj', so either can be found in it.
 */
export const sampleFields: FieldEntry[] = [
  {
    comp: 'CustomField',
    attrs: { prop: 'name', label: '姓名', placeholder: '请输入姓名', clearable: true, ...required('请输入姓名', 'onBlur') },
  },
  {
    comp: 'CustomField',
    attrs: { prop: 'age', label: '年龄', type: 'digit', placeholder: '请输入年龄', clearable: true, ...required('请输入年龄', 'onBlur') },
  },
  {
    comp: 'CustomRadio',
    attrs: { prop: 'sex', label: '性别', options: alike('男', '女'), direction: 'horizontal', ...required('请选择性别', 'onChange') },
    events: { change: () => {} },
  },
  {
    comp: 'CustomCheckbox',
    attrs: {
      prop: 'hobby',
      label: '爱好',
      shape: 'square',
      options: alike('篮球', '足球', '跑步'),
      direction: 'horizontal',
      ...required('请选择爱好', 'onChange'),
    },
    events: { change: () => {} },
  },
  {
    comp: 'CustomField',
    attrs: {
      prop: 'address',
      label: '地址',
      placeholder: '请输入地址',
      clearable: true,
      type: 'textarea',
      rows: 2,
      autosize: true,
      maxlength: 50,
      showWordLimit: true,
      ...required('请输入地址', 'onBlur'),
    },
  },
  {
    comp: 'CustomPicker',
    attrs: {
      prop: 'cities',
      label: '城市',
      placeholder: '请选择城市',
      multiple: true,
      replaceFields: { search: 'search' },
      options: Object.entries(cities).map(([text, value]) => ({ text, value, search: text + value })),
      ...required('请选择城市', 'onChange'),
    },
    events: { addClick: () => {} },
  },
  {
    comp: 'CustomPicker',
    attrs: {
      prop: 'city',
      label: '所在城市',
      placeholder: '请选择所在城市',
      options: alike('北京', '上海', '广州'),
      ...required('请选择所在城市', 'onChange'),
    },
  },
  { comp: 'CustomSwitch', attrs: { prop: 'switch', label: '开关', size: '18' } },
  { comp: 'CustomDateTime', attrs: { prop: 'birthday', label: '出生日期', type: 'date', ...required('请选择出生日期', 'onChange') } },
  { comp: 'CustomUpload', attrs: { prop: 'upload', label: '附件', ...required('请上传附件', 'onChange') } },
]
