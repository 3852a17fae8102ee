import { eq } from 'drizzle-orm'
import { company } from '../../db/companies'
import type { Member } from '../../http/access'

/**
 * The one order in which records are held, so that nobody waits for somebody who waits for him: the company, then receivables
 * and payables, then advances, then entries, then accounts.
 *
 * What is counted together changes together: merged debts, an advance and all that it settles, an entry and the advance
 * that it is part of. So whoever changes any of them, or gives out a number, takes the company first, and others wait.
 */
export const takeBooksTurn = ({ tx, company: { companyId } }: Pick<Member, 'tx'> & { company: Pick<Member['company'], 'companyId'> }) =>
  tx.select({ id: company.companyId }).from(company).where(eq(company.companyId, companyId)).for('no key update')
