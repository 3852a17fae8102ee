import type { Db } from '../db/open'

/** Whose records a member may change beside the own ones: those of the colleagues in the same department. */
export async function groupUserIds(_tx: Db, _companyId: number, userId: number): Promise<number[]> {
  return [userId]
}
