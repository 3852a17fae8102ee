import type { Db } from '../db/open'

/** What a new company finds in its books, so that it can work at once. */
export async function startCompany(_tx: Db, _companyId: number, _userId: number) {}
