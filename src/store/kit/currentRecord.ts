import { sameValue } from '@/utils/sameValue'

/** The one record that a detail or a form is about. Another id empties it, and answers for the old one are dropped. */
export class CurrentRecord<Id, Data> {
  id: Id | undefined = undefined
  data: Data | undefined = undefined
  loading = false

  private turn = 0
  private pending?: Promise<Data | undefined>

  constructor(private ask: (id: Id) => Promise<Data>) {}

  /** Nothing can be saved or removed before. */
  get ready() {
    return this.data !== undefined && !this.loading
  }

  open(id: Id): Promise<Data | undefined> {
    this.clear()
    return this.read(id)
  }

  /** Reads it anew: until then it stays in sight, unless another one is asked for. */
  renew(id: Id): Promise<Data | undefined> {
    return sameValue(id, this.id) ? this.read(id) : this.open(id)
  }

  /** As it is held or on its way. Read if it is neither. */
  need(id: Id): Promise<Data | undefined> {
    if (!sameValue(id, this.id)) return this.open(id)
    if (this.loading && this.pending) return this.pending
    return this.ready ? Promise.resolve(this.data) : this.read(id)
  }

  private read(id: Id) {
    return (this.pending = this.answer(id))
  }

  private async answer(id: Id) {
    const turn = ++this.turn
    this.id = id
    this.loading = true
    try {
      const data = await this.ask(id)
      if (turn === this.turn) this.data = data
      return this.data
    } finally {
      if (turn === this.turn) this.loading = false
    }
  }

  clear() {
    this.turn++
    this.id = undefined
    this.data = undefined
    this.loading = false
  }
}

/** `detailData: currentRecord((id: number) => accountGetById(id).then(({ data }) => data))` */
export function currentRecord<Id, Data>(ask: (id: Id) => Promise<Data>) {
  return new CurrentRecord(ask)
}
