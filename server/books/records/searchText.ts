import { picturesOf } from './pictures'

/** What a keyword is looked for in: the texts of a record and the remarks of its pictures, in small letters. */
export const searchText = (pics?: string, ...texts: (string | undefined)[]) =>
  [...texts, ...picturesOf(pics).map(({ remark }) => remark)].filter(Boolean).join('\n').toLowerCase()
