import type { RightCode } from './rights'

/** Any one of these opens the journal's entries. */
export const toReadJournal: RightCode[] = ['3011', '3012', '301111', '301112', '301113', '3013', '1021', '1022']

/** And these a choice of them, for a record of another area. */
export const toPickEntries: RightCode[] = [...toReadJournal, '4011', '4013', '4021', '4023', '6011', '6013', '8551', '8561', '502103']

export const toBook: RightCode[] = ['3011', '301111']
