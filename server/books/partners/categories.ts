/*
 * Keeps a company's option names for the partner categories that are chosen from a list. Partners
 * store the name of an option, not its id, so renaming one has to update two tables while adding
 * one touches only the options. Reading and writing are both limited to the member's company.
 */
import { and, asc, eq } from 'drizzle-orm'
import { partner } from '../../db/masterData'
import { partnerLbOption } from '../../db/partners'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'

/** The categories whose values are chosen from options. */
const listed = [1, 2, 3] as const
export type ListedCategory = (typeof listed)[number]

const taken = '该类别已有同名的选项'

export async function optionNames({ tx, company }: Member): Promise<Record<string, string[]>> {
  const found = await tx
    .select({ lbNo: partnerLbOption.lbNo, lbName: partnerLbOption.lbName })
    .from(partnerLbOption)
    .where(eq(partnerLbOption.companyId, company.companyId))
    .orderBy(asc(partnerLbOption.lbId))
  // Goes through listed and not through the rows, so a category without options still gets an
  // empty array, as in { 1: ['A'], 2: [], 3: [] }.
  return Object.fromEntries(listed.map((lbNo) => [lbNo, found.filter((option) => option.lbNo === lbNo).map(({ lbName }) => lbName)]))
}

export async function addOption({ tx, company }: Member, lbNo: ListedCategory, lbName: string) {
  // A violated unique key would abort the whole Postgres transaction. This way a conflict just
  // returns no row, which is how a taken name is noticed below.
  const added = await tx
    .insert(partnerLbOption)
    .values({ companyId: company.companyId, lbNo, lbName })
    .onConflictDoNothing()
    .returning({ lbId: partnerLbOption.lbId })
  if (added.length === 0) refuse(taken)
}

/** The partners that have it are renamed with it. */
export async function renameOption({ tx, company: { companyId } }: Member, lbNo: ListedCategory, oldName: string, newName: string) {
  const named = (lbName: string) =>
    and(eq(partnerLbOption.companyId, companyId), eq(partnerLbOption.lbNo, lbNo), eq(partnerLbOption.lbName, lbName))
  // An unchanged name would find the option itself and be refused as taken, so the search is
  // skipped then.
  const [other] = oldName === newName ? [] : await tx.select().from(partnerLbOption).where(named(newName))
  if (other) refuse(taken)
  const renamed = await tx.update(partnerLbOption).set({ lbName: newName }).where(named(oldName)).returning()
  if (renamed.length === 0) refuse('该选项不存在，请刷新后再试')
  // For lbNo 2 this is partnerLb2, the partner column that holds the chosen name.
  const category = `partnerLb${lbNo}` as const
  await tx
    .update(partner)
    .set({ [category]: newName })
    .where(and(eq(partner.companyId, companyId), eq(partner[category], oldName)))
}
