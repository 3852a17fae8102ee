import type { Subject } from '@/components/trees/tree'

/** The ids of a text such as "5100000;1300000". */
export const idsIn = (text?: string): string[] => text?.match(/\d+/g) ?? []

/** The pinned ones in the order of their ids as texts, then the others as they were. */
export function pinnedFirst(subjects: ReadonlyMap<number, Subject>, pins: readonly string[]) {
  const pinned = new Set([...pins].sort().flatMap((id) => subjects.get(Number(id)) ?? []))
  return [...pinned, ...[...subjects.values()].filter((subject) => !pinned.has(subject))]
}

export type SubjectAction = '添加' | '修改' | '停用' | '启用' | '置顶' | '取消置顶' | '删除'

/** What a company can do with a subject: less with one that all companies share. */
export function actionsFor(subject: Subject, isPinned: boolean): SubjectAction[] {
  const { companyId, parentDmBalanceKmId, isAvalible, isAllowAddChild, nodbIsAllowStop } = subject
  const stop = isAvalible ? '停用' : '启用'
  const pin = isPinned ? '取消置顶' : '置顶'
  if (companyId) return [...(parentDmBalanceKmId ? [] : (['添加'] as const)), '修改', stop, pin, '删除']
  if (parentDmBalanceKmId) return [stop, pin, '删除']
  return [pin, ...(isAllowAddChild ? (['添加'] as const) : []), ...(nodbIsAllowStop ? ([stop] as const) : [])]
}
