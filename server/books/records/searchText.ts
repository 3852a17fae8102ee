/** What a keyword is looked for in: the texts of a record and the remarks of its pictures, in small letters. */
export const searchText = (pics?: string, ...texts: (string | undefined)[]) =>
  [...texts, ...remarks(pics)].filter(Boolean).join('\n').toLowerCase()

const remarks = (pics?: string): string[] =>
  pics ? (JSON.parse(pics) as { pics: { remark?: string }[] }).pics.map(({ remark = '' }) => remark) : []
