import type { YsyfyjCancelRecord, YsyfyjRecord } from '@/api/advances'
import type { ExternalBalance } from '@/api/journal'
import { debtCompany } from './debtCompany'
import type { TestServer } from './index'

/** A company with a journal, receivables and payables, and short ways to its advances. */
export async function advanceCompany(server: TestServer) {
  const company = await debtCompany(server)
  const { admin, book, earned } = company
  const { checkCodes } = server.services
  const codesOf = (kind: 'balance' | 'ysyfyj', ids: number[]) => ids.map((id) => checkCodes.of(kind, id)).join()

  const advances = async (filter: object = {}, member = admin) =>
    (await member.ok<{ data: YsyfyjRecord[] }>('/api/ysyfyj/query', { countLimit: 500, ...filter })).data
  const read = (...ids: number[]) => ({ balanceIds: ids.join(), balanceCheckCodes: codesOf('balance', ids) })

  return {
    ...company,
    advances,
    advance: (ysyfyjId: number, member = admin) => member.ok<YsyfyjRecord>('/api/ysyfyj/get-by-id', { ysyfyjId }),
    entriesOf: (ysyfyjId: number) => admin.ok<ExternalBalance[]>('/api/ysyfyj/ysyfyj-balance-list', { ysyfyjId }),
    /** What is sent to read these entries. */
    read,
    /** Receives or pays money as an advance, reads it and answers the advance's id. */
    async advanceBy(fields: object = {}) {
      const balanceId = await book({ ...earned, ysyfBj: 1, ...fields })
      await admin.ok('/api/ysyfyj/ysyfyj-balance-read-create', read(balanceId))
      return Math.max(...(await advances()).map(({ ysyfyjId }) => ysyfyjId))
    },
    writeOffs: (ysyfyjId: number) =>
      admin.ok<YsyfyjCancelRecord[]>('/api/ysyfyj-cancel/cancel-ysyfyj-list', { ysyfyjId, checkCode: codesOf('ysyfyj', [ysyfyjId]) }),
    /** What is sent when an advance is written off with an entry. */
    byEntry: (ysyfyjId: number, ywId: number) => ({
      ysyfyjId,
      ysyfyjIdCheckCode: codesOf('ysyfyj', [ysyfyjId]),
      ywType: 'BALANCE',
      ywId,
      ywIdCheckCode: codesOf('balance', [ywId]),
    }),
    /** What is sent when a receivable or payable is settled with an advance. */
    byAdvance: (shouldIncPayId: number, ywId: number) => ({
      ...company.choice(shouldIncPayId, ywId),
      ywType: 'YSYFYJ',
      ywIdCheckCode: codesOf('ysyfyj', [ywId]),
    }),
    /** What names an advance and an entry in requests that move the entry. */
    moved: (ysyfyjId: number, balanceId: number) => ({
      ysyfyjId,
      ysyfyjCheckCode: codesOf('ysyfyj', [ysyfyjId]),
      balanceId,
      balanceCheckCode: codesOf('balance', [balanceId]),
    }),
  }
}

export type AdvanceCompany = Awaited<ReturnType<typeof advanceCompany>>
