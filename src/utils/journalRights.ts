import type { RightCode } from './rights'

/** Any one of these opens the journal's entries. */
export const toReadJournal: RightCode[] = ['3011', '3012', '301111', '301112', '301113', '3013', '1021', '1022']
