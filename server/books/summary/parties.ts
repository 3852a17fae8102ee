const relation = '老[婆公]|[爸妈爷奶哥姐弟妹叔姨婆舅]+|女儿|儿子|同事|同学|朋友|亲戚|邻居|老乡'
const surname = '[王李张刘陈杨赵黄周吴徐孙马朱胡郭何林罗高]'

/** Whom people name in their summaries, each under a capital. */
const parties: Record<string, string> = {
  /** Us, the company */
  U: `我们?(?!们?(?:${relation}))|咱们?|本[店司]|(?<=^|[\\s了给借还向])公司(?!\\p{L}*费)`,
  /** Who buys from us */
  B: '老?客[户人]|[顾乘旅游租房住散来]客|[用租住商农散订]户|买[家主]|[业车货雇]主|[学会团]员|学生|家[长属]|患者|病人|读者|观众|甲方|当事人|来访者|新[人娘郎]',
  /** Who sells to us, and who else is paid as a rule */
  S: '总[部店]|\\p{L}[应货发销理]商|厂[家商]|卖家|房东|[法医]院|\\p{L}{2}公司|\\p{L}[局厂校险]|政府|上面(?=拨)|物业(?=[退返还给把])|村委会?|[协工商]会|平台|主办方|[版行]社',
  /** Who works here */
  E: '员工(?!资)|工人',
  /** The other side */
  O: '对方|人家|[他她]们?',
  /** Any other person */
  P: `老板娘?|合伙人|股东|${relation}|隔壁(?:\\p{L}?[店家铺])?|主人|的人|${surname}?(?:先生|女士|小姐|师傅|老师|阿姨|总(?![共计额价]))|[老小]${surname}|(?<=B)${surname}\\p{Lo}{1,2}(?=[已补]?[付交转打])`,
}

/** A text in small letters, with the capitals of the parties in the place of their names. */
export const withParties = (text: string) =>
  Object.entries(parties).reduce(
    (marked, [mark, names]) => marked.replace(new RegExp(names, 'gu'), (name) => mark.repeat(name.length)),
    text,
  )
