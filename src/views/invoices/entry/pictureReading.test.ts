/*
 * Drives `usePictureReading` against a mocked image service, so that a test decides when each
 * answer arrives and what the user does before it. `open` builds the form and the reader, and
 * `add` asks for one picture and returns the function that answers it. Between the two a test can
 * type, ask again or remove the pictures, which is where the reader has to choose between the
 * user's values and its own.
 */
import { expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { readInvoiceImage, type InvoiceReading } from '@/api/invoices'
import type { Answer } from '@/api/request'
import { newInvoice } from './invoiceModel'
import { usePictureReading } from './pictureReading'

vi.mock('@/api/invoices', () => ({ readInvoiceImage: vi.fn() }))

/** Each picture is answered when the test says so. */
function open() {
  // Holds the resolvers of unanswered requests, oldest first.
  const answers: ((data: InvoiceReading) => void)[] = []
  vi.mocked(readInvoiceImage).mockImplementation(
    () => new Promise((resolve) => answers.push((data) => resolve({ code: 200, msg: '', data } as Answer<InvoiceReading>))),
  )
  // Has to be reactive: the reader watches `model.pics.length`, and a plain object would never set
  // that watcher off.
  const model = reactive(newInvoice())
  const picture = usePictureReading(model, () => 3)
  const add = () => {
    const done = picture.read('data:')
    // Answers the oldest open request, not necessarily the one this `add` made, so several answers
    // must be given in the order of asking. Waiting for `done` lets the form be filled before the
    // test looks at it.
    return async (data: InvoiceReading) => (answers.shift()!(data), await done)
  }
  return { model, add, given: picture.given }
}

const paper: InvoiceReading = {
  invoiceType: 1,
  invoiceDate: '2026-03-05',
  invoiceNumber: '04238111',
  invoiceAmounts: 100,
  sellerName: '江南纸业',
}

test('a picture fills in the form', async () => {
  const { model, add, given } = open()
  await add()(paper)
  // The paper names no rate, so the number 0 is left, a rate nobody has chosen. A rate of 0 that
  // was read becomes the text '0' further down.
  expect(model).toMatchObject({ ...paper, invoiceType: '1', invoiceRate: 0, invoiceTotal: '', invoiceCode: '', direction: '' })
  expect(given.value).toBe('invoiceAmounts')
  // An answer without any field clears nothing. Only `given` is dropped, because no sum was
  // touched meanwhile.
  await add()({})
  expect(model.sellerName).toBe('江南纸业')
  expect(given.value).toBeUndefined()
  await add()({ invoiceAmounts: 339, invoiceTotal: 339, invoiceRate: 0, invoiceRateAmounts: 0 })
  expect(model).toMatchObject({ invoiceTotal: 339, invoiceRate: '0', invoiceRateAmounts: 0 })
})

test('what is typed while a picture is read stays, amounts and rate together', async () => {
  const { model, add, given } = open()
  const answer = add()
  // One typed sum is enough to keep all four as they are: the 113 and the 100 that were read are
  // both left out, while the untouched invoice number is still filled in.
  Object.assign(model, { invoiceDate: '2026-04-01', invoiceTotal: '50', sellerName: '晨光' })
  await answer({ ...paper, invoiceTotal: 113 })
  expect(model).toMatchObject({
    invoiceDate: '2026-04-01',
    invoiceTotal: '50',
    invoiceAmounts: '',
    sellerName: '晨光',
    invoiceNumber: '04238111',
  })
  expect(given.value).toBeUndefined()
})

test('the newest picture counts, and takes away only what the one before had filled in', async () => {
  const { model, add } = open()
  model.remark = '三月'
  await add()({ ...paper, issuer: '王芳', invoiceCode: '3200' })
  // No longer equal to what the first picture gave, so the next one doesn't clear it. The code
  // '3200' is unchanged and goes.
  model.issuer = '李红'
  const [late, newest] = [add(), add()]
  await late({ ...paper, invoiceNumber: '1' })
  await newest({ invoiceNumber: '2', invoiceTotal: 20, invoiceType: 5 as never })
  expect(model).toMatchObject({
    invoiceNumber: '2',
    invoiceCode: '',
    sellerName: '',
    issuer: '李红',
    remark: '三月',
    invoiceType: '',
    invoiceDate: '',
    invoiceTotal: 20,
    invoiceAmounts: '',
  })
})

test('a picture that was taken away fills in nothing more', async () => {
  const { model, add } = open()
  const answer = add()
  model.pics = [{}]
  // The watcher has to see one picture before it can see none. Without this tick the length would
  // go from 0 to 0 and the reading would not be forgotten.
  await nextTick()
  model.pics = []
  await nextTick()
  await answer(paper)
  expect(model).toEqual(newInvoice())
})
