import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'

type Ask<Row, Query, Result> = (page: Page, query: Query) => Promise<Answer<Result & PagedResult<Row>>>
type Prepare<Sent, Row> = (rows: Sent[]) => Row[] | Promise<Row[]>

/** What list pages need of a paged list. */
export interface PagedRows<Row, Query> {
  readonly data: readonly Row[]
  readonly loaded: boolean
  readonly failed: boolean
  readonly loading: boolean
  readonly covers: string
  readonly hidesMade: boolean
  readonly madeAt: number
  readonly view: { data: readonly Row[]; finished: boolean; dataLoading: boolean; failed: boolean }
  load(query: Query, countLimit?: number): Promise<unknown>
  reload(query: Query, countLimit?: number): Promise<unknown>
  renew(query: Query, countLimit?: number): Promise<unknown>
  goOn(query: Query, countLimit?: number): void
  clear(): void
  forgetMade(): void
}

/** The server gives no more at a time. */
const mostRows = 500

/** How far down a record is looked for that was just made. */
const furthest = 2000

/** Whether it is the row of this record, named by its id and, where a list is about one kind at a time, by its kind. */
const isOf = (row: unknown, made: unknown) =>
  Object.entries(made as object).every(([key, value]) => String((row as Record<string, unknown>)[key]) === String(value))

/** A list that grows page by page. Kept in a store's state, it goes with the store's reset, late answers included. */
class PagedList<Row, Query, Result, Sent> {
  data: Row[] = []
  hasMore = false
  nextIndex = 0
  loading = false
  /** True once a first page is there, be it empty. */
  loaded = false
  /** The last page asked for didn't come. */
  failed = false
  /** Where a record stands that was just made and hasn't been shown before, or -1. */
  madeAt = -1
  /** What the answers hold beside the rows, such as totals: the newest counts. */
  result: Partial<Result> = {}

  private asked = ''
  private query?: Query
  private made: Partial<Row>[] = []
  /** Those that the list has shown by now, with the query that it showed them for. */
  private shown: { made: Partial<Row>; asked: string }[] = []
  /** Those that were looked for in vain, with the query. */
  private unfound = ''
  private pending?: Promise<Row[]>
  /** As it was sent. */
  private last = ''

  constructor(
    private ask: Ask<Sent, Query, Result>,
    private prepare: Prepare<Sent, Row>,
  ) {}

  /** What lists show of it: `<MyListView v-bind="store.queryData.view" />`. Until a first page is asked for, it is on its way. */
  get view() {
    const { data, hasMore, loading, loaded, failed } = this
    return { data, finished: !hasMore, dataLoading: loading || !(loaded || failed), failed: failed && !loading }
  }

  /** What totals over these rows cover, as long as others are still to come or aren't shown. `sums` from the server cover all. */
  get covers() {
    const { sums, lacksOthers }: { sums?: unknown; lacksOthers?: boolean } = this.result
    return [this.hasMore && !sums && `前${this.data.length}条`, lacksOthers && '不含其他组登记的'].filter(Boolean).join('，')
  }

  /** This record was just made, and is to be seen on the first page. */
  expect(made: Partial<Row>) {
    this.made.push(made)
  }

  forgetMade() {
    this.made = []
    this.shown = []
  }

  /** One that was just made isn't what is asked for. */
  get hidesMade() {
    return this.loaded && !this.loading && this.missing(this.data).length > 0
  }

  private missing(rows: readonly unknown[]) {
    const isAsked = (made: Partial<Row>) =>
      Object.entries(this.query ?? {}).every(([key, value]) => value === '' || !(key in (made as object)) || isOf(made, { [key]: value }))
    return this.made.filter((made) => isAsked(made) && !rows.some((row) => isOf(row, made)))
  }

  /** What the same query has shown before and doesn't find any more was deleted since, or settled: nobody looks for it. */
  private noteShown(query: Query) {
    const asked = JSON.stringify(query)
    const gone = this.missing(this.data).filter((made) => this.shown.some((seen) => isOf(seen.made, made) && seen.asked === asked))
    this.made = this.made.filter((made) => !gone.includes(made))
    const news = this.made.filter((made) => !this.shown.some((seen) => isOf(seen.made, made)))
    this.madeAt = this.data.findIndex((row) => news.some((made) => isOf(row, made)))
    this.shown = this.made.filter((made) => this.data.some((row) => isOf(row, made))).map((made) => ({ made, asked }))
  }

  /** The first page, as long as it takes to show what was just made. What lies too far down for that stands on top, the last one first. */
  private async first(query: Query, countLimit: number): Promise<Result & PagedResult<Sent>> {
    const room = Math.min(countLimit + this.missing(this.data).length, mostRows)
    const { data: page } = await this.ask({ startLimit: 0, countLimit: room }, query)
    const rows = [...page.data]
    const sought = () => (this.missing(rows).length ? JSON.stringify([query, this.missing(rows)]) : this.unfound)
    // Large rows end a page early.
    const held = Math.min(this.data.length, countLimit)
    let { hasMore, nextIndex } = page
    while (hasMore && nextIndex < furthest && (rows.length < held || sought() !== this.unfound)) {
      const { data: further } = await this.ask({ startLimit: nextIndex, countLimit: mostRows }, query)
      rows.push(...further.data)
      ;({ hasMore, nextIndex } = further)
    }
    this.unfound = sought()

    const places = this.made.map((made) => rows.findIndex((row) => isOf(row, made)))
    // Some lists come whole, whatever was asked for.
    const length = page.hasMore
      ? Math.max(countLimit, ...places.filter((place) => place < mostRows).map((place) => place + 1))
      : rows.length
    const onTop = places.filter((place) => place >= length).reverse()
    const data = [...onTop.map((place) => rows[place]), ...rows.slice(0, length)]
    return { ...page, data, hasMore: hasMore || length < rows.length, nextIndex: Math.min(length, rows.length) }
  }

  /**
   * What follows the rows that are there; nothing if these aren't those any more. The last one is asked for again: colleagues add
   * records and remove them, and what has moved would stand there twice or never.
   */
  private async further(query: Query, { startLimit, countLimit }: Page) {
    const { data: page } = await this.ask({ startLimit: startLimit - 1, countLimit: countLimit + 1 }, query)
    const [last, ...data] = page.data
    if (JSON.stringify(last) !== this.last) return undefined
    // A large row ends a page by itself.
    return data.length || !page.hasMore ? { ...page, data } : (await this.ask({ startLimit, countLimit }, query)).data
  }

  /** The next page of this query, or the first one of another query. */
  load(query: Query, countLimit = 10): Promise<Row[]> {
    const asked = JSON.stringify([query, countLimit])
    if (asked !== this.asked) {
      this.clear()
      this.asked = asked
      this.query = query
    }
    if (this.pending) return this.pending
    if (this.loaded && !this.hasMore) return Promise.resolve(this.data)
    return this.run((isWanted) => this.next(query, { startLimit: this.nextIndex, countLimit }, isWanted))
  }

  /** The first page anew. */
  reload(query: Query, countLimit = 10) {
    this.clear()
    return this.load(query, countLimit)
  }

  /** As many rows as there are, anew: the old ones stay in sight until then. */
  renew(query: Query, countLimit = 10): Promise<Row[]> {
    if (!this.data.length || JSON.stringify([query, countLimit]) !== this.asked) return this.reload(query, countLimit)
    const held = Math.min(Math.max(this.data.length, countLimit), mostRows)
    return this.run((isWanted) => this.next(query, { startLimit: 0, countLimit: held }, isWanted))
  }

  /** What is asked for now holds all that there is: it stays in sight until it is read anew. */
  goOn(query: Query, countLimit = 10) {
    if (this.loaded) Object.assign(this, { asked: JSON.stringify([query, countLimit]), query })
  }

  clear() {
    this.drop()
    Object.assign(this, { data: [], hasMore: false, nextIndex: 0, loaded: false, failed: false, result: {}, asked: '' })
  }

  private drop() {
    this.pending = undefined
    this.loading = false
  }

  private run(work: (isWanted: () => boolean) => Promise<Row[]>): Promise<Row[]> {
    // Named in its own work, which therefore begins a little later.
    const pending: Promise<Row[]> = Promise.resolve()
      .then(() => work(() => this.pending === pending))
      .catch((error) => {
        this.failed ||= this.pending === pending
        throw error
      })
      .finally(() => {
        if (this.pending === pending) this.drop()
      })
    this.loading = true
    this.failed = false
    this.madeAt = -1
    this.pending = pending
    return pending
  }

  private async next(query: Query, asked: Page, isWanted: () => boolean): Promise<Row[]> {
    if (!isWanted()) return this.data
    const further = asked.startLimit ? await this.further(query, asked) : undefined
    const page = further ?? (await this.first(query, asked.startLimit + asked.countLimit))
    const last = page.data.length ? JSON.stringify(page.data.at(-1)) : this.last
    const rows = await this.prepare(page.data)
    if (!isWanted()) return this.data
    this.last = last
    if (!further) {
      this.data = rows
      this.noteShown(query)
    } else this.data.push(...rows.filter((row) => !this.made.some((made) => isOf(row, made) && this.data.some((held) => isOf(held, made)))))
    this.hasMore = page.hasMore
    this.nextIndex = page.nextIndex
    this.loaded = true
    this.result = { ...this.result, ...page }
    return this.data
  }
}

/** `queryData: pagedList((page, query: JournalQuery) => accountBalanceQuery({ ...query, ...page }), withNames)` */
export function pagedList<Row, Query, Result = unknown>(ask: Ask<Row, Query, Result>): PagedList<Row, Query, Result, Row>
export function pagedList<Row, Query, Sent, Result = unknown>(
  ask: Ask<Sent, Query, Result>,
  prepare: Prepare<Sent, Row>,
): PagedList<Row, Query, Result, Sent>
export function pagedList<Row, Query, Result>(ask: Ask<Row, Query, Result>, prepare: Prepare<Row, Row> = (rows) => rows) {
  return new PagedList(ask, prepare)
}

/** One that comes all at once. */
export const wholeList = <Query, Sent, Row = Sent>(
  ask: (query: Query) => Promise<Answer<Sent[]>>,
  prepare: (rows: Sent[]) => Row[] = (rows) => rows as unknown as Row[],
) =>
  pagedList(async (_: Page, query: Query) => {
    const answer = await ask(query)
    return { ...answer, data: { data: answer.data, hasMore: false, nextIndex: 0 } }
  }, prepare)
