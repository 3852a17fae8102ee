interface Picture {
  code: string
  name: string
  remark?: string
}

/** The pictures of a record, out of what it keeps of them. */
export const picturesOf = (kept?: string) => (kept ? (JSON.parse(kept) as { pics: Picture[] }).pics : [])

/** What a record keeps when it has the pictures of several. */
export function allPictures(kept: string[]) {
  const pics = kept.flatMap(picturesOf)
  return pics.length ? JSON.stringify({ pics }) : ''
}
