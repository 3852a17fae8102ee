/** Ask for `countLimit + 1` rows: the one too many tells whether more follow. */
export const pageOf = ({ startLimit, countLimit }: Page) => ({ offset: startLimit, limit: countLimit + 1 })

export interface Page {
  startLimit: number
  countLimit: number
}

export function pagedResult<Row>(rows: Row[], { startLimit, countLimit }: Page) {
  const data = rows.slice(0, countLimit)
  return { data, hasMore: rows.length > countLimit, nextIndex: startLimit + data.length }
}
