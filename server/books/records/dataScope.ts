import { and, eq, inArray, notInArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { isOn, type Setting } from '../config/documents'
import { groupUserIds } from '../people/groups'

type Owned = PgTable & { companyId: PgColumn; createUserId: PgColumn }

interface Rules {
  id: PgColumn
  label: string
  /** The area's configuration. On: members change, or even see, only what they and their group have made. */
  switches(member: Member): Promise<{ edit_self?: Setting; query_self?: Setting }>
  /** False: the right to all data opens reading alone. */
  allDataMayChange?: boolean
  /** Which rows of the table are meant, where it holds others, too. */
  only?: SQL
  /** Which of them the member is shown, where that depends on more than who made them. */
  shown?(member: Member): Promise<SQL | undefined>
  /** Any of these opens the area's lists, or one from which other areas choose; left out: they are open to every member. */
  rights?: readonly RightCode[]
  /** What members without these rights are shown: what belongs to a record that they may see. */
  belonging?(member: Member): Promise<SQL | undefined>
}

/**
 * Who may read an area's records, and change them beside the rights. Every read of them, a list or a single one, begins with `readable`:
 *
 *     const entryScope = dataScope(accountBalance, { id: accountBalance.balanceId, label: '日记账记录', switches: readJournalConfig })
 *     const { readable, mayChange } = await entryScope.of(member)
 */
export function dataScope<Table extends Owned>(
  table: Table,
  { id, label, switches, allDataMayChange = true, only, shown, rights, belonging }: Rules,
) {
  async function of(member: Member) {
    const { company, tx, userId } = member
    const reached = rights && !company.may(...rights) ? ((await belonging?.(member)) ?? sql`false`) : undefined
    const own = and(eq(table.companyId, company.companyId), only, reached, await shown?.(member))!
    const readsAll = company.may(right.allData)
    const changesAll = allDataMayChange ? readsAll : company.isAdmin
    if (readsAll && changesAll) return { readable: own, changeable: own, makers: undefined, mayChange: () => true }

    const { edit_self, query_self } = await switches(member)
    const readsGroup = !readsAll && isOn(query_self)
    const changesGroup = readsGroup || (!changesAll && isOn(edit_self))
    const group = changesGroup ? await groupUserIds(tx, company.companyId, userId) : []
    const ofGroup = and(own, inArray(table.createUserId, group))!
    return {
      readable: readsGroup ? ofGroup : own,
      changeable: changesGroup ? ofGroup : own,
      /** Whose records alone the member is shown; left out: everybody's. */
      makers: readsGroup ? group : undefined,
      /** What rows tell the app as `extOperable`. */
      mayChange: (createUserId: number) => !changesGroup || group.includes(createUserId),
    }
  }

  const refuseUnknown = () => refuse(`该${label}不存在，或者您不能查看`)

  /** In the order of their ids. */
  async function find(member: Member, recordIds: number[], isHeld: boolean) {
    const { readable, mayChange } = await of(member)
    const query = member.tx
      .select()
      .from(table as PgTable)
      .where(and(inArray(id, recordIds), readable))
      .orderBy(id)
    const found = (await (isHeld ? query.for('update') : query)) as (Table['$inferSelect'] & { createUserId: number })[]
    if (found.length < new Set(recordIds).size) refuseUnknown()
    return { found, mayChange }
  }

  async function holdAllForChange(member: Member, recordIds: number[]) {
    const { found, mayChange } = await find(member, recordIds, true)
    return found.every(({ createUserId }) => mayChange(createUserId)) ? found : forbid('只能修改自己或同组成员添加的记录')
  }

  return {
    of,
    refuseUnknown,
    /** Whether others have made some of these records, which the member isn't shown. */
    async lacksOthers(member: Member, where: SQL | undefined) {
      const { makers } = await of(member)
      if (!makers) return false
      const ofOthers = and(eq(table.companyId, member.company.companyId), only, where, notInArray(table.createUserId, makers))
      const found = await member.tx
        .select({ id })
        .from(table as PgTable)
        .where(ofOthers)
        .limit(1)
      return found.length > 0
    },
    find: async (member: Member, recordId: number) => (await find(member, [recordId], false)).found[0],
    findAll: async (member: Member, recordIds: number[]) => (await find(member, recordIds, false)).found,
    /** The record, which nobody else changes until the work is done. */
    hold: async (member: Member, recordId: number) => (await find(member, [recordId], true)).found[0],
    holdAll: async (member: Member, recordIds: number[]) => (await find(member, recordIds, true)).found,
    /** The record, held, if the member may change it. */
    holdForChange: async (member: Member, recordId: number) => (await holdAllForChange(member, [recordId]))[0],
    holdAllForChange,
  }
}
