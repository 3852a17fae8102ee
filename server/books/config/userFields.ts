import { and, eq } from 'drizzle-orm'
import type { JournalUserField } from '@/api/journal'
import { shouldIncPay } from '../../db/debts'
import { accountBalance } from '../../db/journal'
import type { Member } from '../../http/access'
import { text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { changeKind } from '../ledger/userFields'
import { codeItems } from '../masterData/lists'
import { isOn, readConfig, saveDocument, type Setting } from './documents'

/** Who has fields of the company's own, five each, and where the company says what they are. */
const owners = {
  journal: { configCode: 'companyConfig_code_accountBalance_jsons', prefix: '', dmType: 'BALANCEUSERFIELD', title: '日记账' },
  inc: { configCode: 'ccc_should_inc_pay_jsons', prefix: 'inc_', dmType: 'SHOULDINCUSERFIELD', title: '应收账' },
  pay: { configCode: 'ccc_should_inc_pay_jsons', prefix: 'pay_', dmType: 'SHOULDPAYUSERFIELD', title: '应付账' },
} as const

type Owner = keyof typeof owners
const numbers = [1, 2, 3, 4, 5] as const

/** The code lists that their options are chosen from. */
export const userFieldTypes = Object.values(owners).flatMap(({ dmType }) => numbers.map((id) => `${dmType}${id}` as const))

async function fieldsInUse({ tx, company }: Member, owner: Owner) {
  const { configCode, prefix, dmType } = owners[owner]
  const config: Record<string, Setting> = await readConfig(tx, company.companyId, configCode)
  return numbers
    .map((id) => {
      const setting = (key: string) => config[`${prefix}${key}_lb_${id}`]
      return { id, name: String(setting('t') ?? ''), setting, isList: isOn(setting('l')), dmType: `${dmType}${id}` as const }
    })
    .filter(({ setting }) => isOn(setting('v')))
}

const switchText = (value: Setting) => (isOn(value) ? '1' : '0')

/** The fields in use, with the options of those that are chosen from a list. */
export async function userFieldMap(member: Member, owner: Owner): Promise<Record<string, JournalUserField>> {
  const fields: Record<string, JournalUserField> = {}
  for (const { id, name, setting, isList, dmType } of await fieldsInUse(member, owner)) {
    const options = isList ? await codeItems(member, { dmType }) : []
    fields[id] = {
      id,
      tlb: name,
      vlb: '1',
      slb: switchText(setting('s')),
      llb: switchText(setting('l')),
      name_dmType_for_map_lb: dmType,
      // An object with whole numbers for keys would lose the order of the list.
      map_lb: Object.fromEntries(options.map((option) => [`i${option.dmId}`, option])),
    }
  }
  return fields
}

/** What each list of options is called: "日记账-渠道". */
export async function optionLists(member: Member): Promise<Record<string, string>> {
  const titles: [string, string][] = []
  for (const owner of Object.keys(owners) as Owner[]) {
    for (const { isList, dmType, name } of await fieldsInUse(member, owner)) {
      if (isList) titles.push([dmType, `${owners[owner].title}-${name}`])
    }
  }
  return Object.fromEntries(titles)
}

const value = text('自定义字段')

/** In a request. */
export const userFields = { userField1: value, userField2: value, userField3: value, userField4: value, userField5: value }

type UserFields = Record<keyof typeof userFields, string>

/** What a form changes of them: what a field holds that is out of use stays. */
export async function changedUserFields(member: Member, owner: Owner, body: UserFields): Promise<Partial<UserFields>> {
  const keys = (await fieldsInUse(member, owner)).map(({ id }) => `userField${id}` as const)
  return Object.fromEntries(keys.map((key) => [key, body[key]]))
}

/** The company's own fields from forms that send the names of chosen options, not their ids. */
export async function userFieldsFromNames(member: Member, owner: Owner, body: UserFields): Promise<Partial<UserFields>> {
  const named = ({ id, llb, map_lb }: JournalUserField) => {
    const key = `userField${id}` as keyof UserFields
    const chosen = Object.values(map_lb).find(({ dmName }) => dmName === body[key])
    return [key, llb === '1' && chosen ? String(chosen.dmId) : body[key]]
  }
  return Object.fromEntries(Object.values(await userFieldMap(member, owner)).map(named))
}

/** What they show: the names of chosen options, and texts as they are. */
export const shownUserFields = (fields: Record<string, JournalUserField>, row: UserFields) =>
  Object.fromEntries(
    Object.values(fields).map(({ id, llb, map_lb }) => {
      const key = `userField${id}` as keyof UserFields
      return [key, llb === '1' ? (map_lb[`i${row[key]}`]?.dmName ?? row[key]) : row[key]]
    }),
  )

/** The records that have an option. Entries hold its id, receivables and payables its name. */
async function havingOption(member: Member, dmId: number) {
  const { companyId } = member.company
  const [option] = await codeItems(member, { dmId })
  const [, owner, number] = /^(\w+)USERFIELD(\d)$/.exec(option?.dmType ?? '') ?? []
  if (!owner) return
  const key = `userField${number}` as keyof UserFields
  if (owner === 'BALANCE')
    return { table: accountBalance, where: and(eq(accountBalance.companyId, companyId), eq(accountBalance[key], String(dmId))) }
  const side = eq(shouldIncPay.shouldIncPay, owner === 'SHOULDINC' ? 1 : -1)
  return { table: shouldIncPay, key, where: and(eq(shouldIncPay.companyId, companyId), side, eq(shouldIncPay[key], option.dmName)) }
}

/** Refuses to take away an option that records have. */
export async function needUnchosen(member: Member, dmId: number) {
  const having = await havingOption(member, dmId)
  if (having && (await member.tx.$count(having.table, having.where))) refuse('该代码已被使用，不能删除，可以停用')
}

/** Records that hold an option's name get its new one. To be called before the option has it. */
export async function renameChosen(member: Member, dmId: number, dmName: string) {
  const having = await havingOption(member, dmId)
  if (having?.key)
    await member.tx
      .update(shouldIncPay)
      .set({ [having.key]: dmName })
      .where(having.where)
}

/** Saves how a company keeps its books. */
export async function saveConfig({ tx, company: { companyId }, userId }: Member, configCode: string, configValue: string) {
  const isJournal = configCode === owners.journal.configCode
  const before = isJournal ? await readConfig(tx, companyId, owners.journal.configCode) : {}
  await saveDocument(tx, companyId, userId, configCode, configValue)
  if (!isJournal) return
  const after = await readConfig(tx, companyId, owners.journal.configCode)
  for (const id of numbers) {
    const isList = isOn(after[`l_lb_${id}`])
    if (isList === isOn(before[`l_lb_${id}`])) continue
    await changeKind(tx, companyId, `userField${id}`, `${owners.journal.dmType}${id}`, isList)
  }
}
