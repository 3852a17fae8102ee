import { ref, watch } from 'vue'
import { readInvoiceImage, type InvoiceReading } from '@/api/invoices'
import { dateFormat } from '@/utils/dateUtil'
import { invoiceTypes } from '../names'
import { detailNames, type InvoiceModel } from './invoiceModel'

const texts = ['invoiceCode', 'invoiceNumber', ...detailNames] as const
const sums = ['invoiceRate', 'invoiceTotal', 'invoiceAmounts', 'invoiceRateAmounts'] as const

/** Fills the form from the picture of an invoice. What the user has changed meanwhile stays. */
export function usePictureReading(model: InvoiceModel, companyId: () => number) {
  const reading = ref(false)
  /** The amount that the last picture gave, if it could be read: it stays when the rate changes. */
  const given = ref<'invoiceAmounts' | 'invoiceTotal'>()
  let turn = 0
  let filled: Partial<InvoiceModel> = {}

  function textsOf(data: InvoiceReading) {
    const read = Object.fromEntries(texts.filter((name) => data[name]).map((name) => [name, data[name]]))
    // Another picture is another invoice: what the one before has filled in goes.
    const gone = Object.keys(filled).filter((name) => model[name as keyof InvoiceModel] === filled[name as keyof InvoiceModel])
    filled = read
    return { ...Object.fromEntries(gone.map((name) => [name, ''])), ...read }
  }

  function take(data: InvoiceReading, before: InvoiceModel) {
    const isUntouched = (name: keyof InvoiceModel) => model[name] === before[name]
    const found: Partial<InvoiceModel> = {
      ...textsOf(data),
      invoiceType: invoiceTypes.find(({ _key }) => _key === String(data.invoiceType))?._key ?? '',
      invoiceDate: dateFormat(data.invoiceDate),
      isChecked: data.isChecked || '',
    }
    if (sums.every(isUntouched)) {
      given.value = data.invoiceTotal ? 'invoiceTotal' : data.invoiceAmounts ? 'invoiceAmounts' : (given.value ?? 'invoiceAmounts')
      Object.assign(model, {
        // A text is a rate that is known, be it none.
        invoiceRate: data.invoiceRate == null ? 0 : String(data.invoiceRate),
        invoiceTotal: data.invoiceTotal || '',
        invoiceAmounts: data.invoiceAmounts || '',
        invoiceRateAmounts: data.invoiceRateAmounts ?? model.invoiceRateAmounts,
      })
    }
    Object.assign(model, Object.fromEntries(Object.entries(found).filter(([name]) => isUntouched(name as keyof InvoiceModel))))
  }

  async function read(base64Img = '') {
    const asked = ++turn
    const before = { ...model }
    reading.value = true
    try {
      const { data } = await readInvoiceImage({ companyId: companyId(), base64Img })
      if (asked !== turn) return
      if (Object.keys(data ?? {}).length) take(data, before)
      else if (sums.every((name) => model[name] === before[name])) given.value = undefined
    } catch {
      // The request client tells what the server refuses. All can be typed, too.
    } finally {
      if (asked === turn) reading.value = false
    }
  }

  /** What a picture says that was taken away meanwhile is of no interest. */
  function forget() {
    turn++
    reading.value = false
  }
  watch(
    () => model.pics.length,
    (count) => count || forget(),
  )

  return { reading, given, read }
}
