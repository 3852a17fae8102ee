import type { OptionItem } from '@/utils/optionTables'

const named = (...names: string[]): OptionItem[] => names.map((name) => ({ _key: name, _label: name }))

export const waysOfContact = named('电话', '见面', '微信', 'QQ', '邮件', '其他')

/** How far a deal has come. */
export const stages = named('商机', '意向', '立项', '认可', '谈判', '成立')
