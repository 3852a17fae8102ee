const all = [
  'IT、信息、软件、技术服务',
  '批发、零售',
  '餐饮业',
  '酒店业',
  '文化、体育、娱乐、培训',
  '交通、运输、仓储、物流、快递',
  '物业管理、居民服务、修理服务',
  '租赁服务',
  '金融业',
  '制造业',
  '建筑业',
  '房地产',
  '装修与设计',
  '建材',
  '贸易',
  '农、林、牧、渔',
  '社团、社保、公共组织',
  '卫生和社会工作',
  '学历教育',
  '电力、热力、燃气、水生产供应',
  '水利、环境和公共设施',
  '采矿业',
  '其他',
]

/** What a new company can say it does. */
export const industries = all.filter((name) => name !== '装修与设计').map((_label) => ({ _label }))

/** What it can say later. */
export const changedIndustries = all.filter((name) => name !== '金融业').map((text) => ({ text, value: text }))
