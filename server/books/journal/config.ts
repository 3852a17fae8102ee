import type { JournalUserField } from '@/api/journal'
import type { DmType } from '@/api/masterData'
import { isOn, readConfig, type Config } from '../config/documents'
import { codeItems } from '../masterData/lists'
import type { Member } from '../../http/access'

const code = 'companyConfig_code_accountBalance_jsons'

export const readJournalConfig = ({ tx, company }: Pick<Member, 'tx' | 'company'>) => readConfig(tx, company.companyId, code)

const numbers = [1, 2, 3, 4, 5] as const

export const userFieldsInUse = (config: Config<typeof code>) => numbers.filter((number) => isOn(config[`v_lb_${number}`]))

const switchText = (value?: string | number) => (isOn(value) ? '1' : '0')

/** The company's own fields of an entry, with the options of those that are chosen from a list. */
export async function journalUserFields(member: Member): Promise<Record<string, JournalUserField>> {
  const config = await readJournalConfig(member)
  const fields: Record<string, JournalUserField> = {}
  for (const id of userFieldsInUse(config)) {
    const dmType: DmType = `BALANCEUSERFIELD${id}`
    const isList = isOn(config[`l_lb_${id}`])
    const options = isList ? await codeItems(member, { dmType }) : []
    fields[id] = {
      id,
      tlb: String(config[`t_lb_${id}`] ?? ''),
      vlb: '1',
      slb: switchText(config[`s_lb_${id}`]),
      llb: switchText(config[`l_lb_${id}`]),
      name_dmType_for_map_lb: dmType,
      // An object with whole numbers for keys would lose the order of the list.
      map_lb: Object.fromEntries(options.map((option) => [`i${option.dmId}`, option])),
    }
  }
  return fields
}
