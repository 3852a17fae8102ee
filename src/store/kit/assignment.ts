import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { useCompanyStore } from '../masterData/company'
import { pagedList } from './pagedList'

/** What records are asked for to be given to a member, or taken back. What is empty asks for nothing. */
type Asked = Record<string, unknown>

interface Calls<Distributed, Assigned, Query extends Asked> {
  distributed: (query: Query & Page) => Promise<Answer<PagedResult<Distributed>>>
  /** A row for each member who looks after a record. */
  assigned: (query: Query & Page) => Promise<Answer<PagedResult<Assigned>>>
  idsOf: (row: Distributed) => readonly number[]
}

/** The records of an area with those who look after them, for a store's state. Names are read with the first page. */
export const assignmentLists = <Distributed, Assigned extends { belongtoUserId: number }, Query extends Asked>({
  distributed,
  assigned,
  idsOf,
}: Calls<Distributed, Assigned, Query>) => ({
  queryDistributeData: pagedList(
    (page: Page, query: Query) => distributed({ ...query, ...page }),
    async (rows) => {
      const company = useCompanyStore()
      await company.need('dmUsers')
      return rows.map((row) => ({ ...row, managers: (idsOf(row) ?? []).map((userId) => company.getUserNameShow(userId)) }))
    },
  ),
  queryUnDistributeData: pagedList(
    (page: Page, query: Query) => assigned({ ...query, ...page }),
    async (rows) => {
      await useCompanyStore().need('dmUsers')
      return rows.map((row) => ({ ...row, managers: [useCompanyStore().getUserNameShow(row.belongtoUserId)] }))
    },
  ),
})
