/*
 * Checks the goods form's model: balances carried to the next document, stored values kept
 * unrounded, questions about prices and shortages, and what is sent. The cases call the model's
 * functions directly on lines made from blankGoodsLine.
 */
import { expect, it } from 'vitest'
import { filledSection, type GoodsInoutLine, type GoodsInoutMain } from '@/api/goods'
import { blankInout, blankGoodsLine, inoutOf, linesAfter, sentGoodsInout, shortages, soldPrices } from './inoutModel'

/**
 * Quantities have one decimal here, hence '0.0' in the balances below and a stored 12.25 that has
 * one too many.
 */
const section = filledSection({ sl_point_len: '1' })
const item = (goodsId: number) => ({ goodsId, goodsName: '钻', goodsSpec: '', goodsCgdj: 1, goodsXsdj: 2 })

it('begins the next document with what the last one has left in stock', () => {
  const line = (goodsId: number, goodsSlye: string, inoutSl: string, createOrUpdateGoodsWhenIn: 0 | 1 | 2 = 0) => ({
    ...blankGoodsLine(),
    item: item(goodsId),
    goodsSlye,
    inoutSl,
    createOrUpdateGoodsWhenIn,
  })
  const balances = (inOrOut: 1 | -1, lines: ReturnType<typeof line>[]) =>
    linesAfter(lines, inOrOut, section).map(({ goodsSlye }) => goodsSlye)
  // Lines of one item count together: 3.5 and 0.1 leave 6.4 of 10 on both. In the next case the
  // line marked 1 neither adds to item 1 nor changes its own balance.
  expect(balances(-1, [line(1, '10.0', '3.5'), line(2, '4.0', '4'), line(1, '10.0', '0.1')])).toEqual(['6.4', '0.0', '6.4'])
  // The second line brings an item of its own.
  expect(balances(1, [line(1, '10.0', '3'), line(1, '10.0', '5', 1)])).toEqual(['13.0', '10.0'])
})

it('leaves prices and quantities of a stored document as they are, though its menu has fewer decimals by now', () => {
  const stored = {
    inoutId: 1,
    goodsId: 1,
    goodsXsdj: 3.335,
    goodsCgdj: 1,
    inoutSljf: 12.25,
    inoutSldf: 0,
    goodsSlye: 0,
    goods4show: item(1),
  }
  const document = { inoutMain: { inOrOut: 1 } as GoodsInoutMain, inoutList: [stored as unknown as GoodsInoutLine] }
  const model = inoutOf(document, 1, section)
  // The amount is 3.335 times 12.25, or 40.85375, cut to two decimals only when sent.
  expect(sentGoodsInout(model, false).detailList).toMatchObject([{ goodsXsdj: '3.335', inoutSl: 12.25, goodsJe: '40.85' }])
})

it.each([
  ['1.00', '2.00', 0, true],
  ['1.00', '1.50', 0, false],
  ['1.00', '1.50', 1, false],
  ['1.00', '1.50', 2, true],
  ['', '2.00', 0, false],
] as const)(
  'what costs %s and comes in at %s is asked about, unless that price was typed for this time or the item is new',
  (goodsCgdj, goodsXsdj, becomes, asks) => {
    // The item itself sells at 2, so with 0 a price of 2.00 counts as untouched and 1.50 as typed.
    const line = { ...blankGoodsLine(), item: item(1), goodsCgdj, goodsXsdj, createOrUpdateGoodsWhenIn: becomes }
    expect(soldPrices([line])).toHaveLength(asks ? 1 : 0)
  },
)

it.each([
  ['all of it', 10, 0, ['6', '4'], 0],
  ['more', 10, 0, ['6', '4.1'], 1],
  ['what nobody counts', 0, 0, ['1'], 0],
  ['what is left, beside what it took before', 2, 5, ['7'], 0],
  ['more than that', 0, 5, ['6'], 1],
  ['what it took before, of which others have taken some', -2, 5, ['5'], 0],
])('a document that hands out %s: %i are there, it took %i, and takes %j', (_, stock, own, quantities, asked) => {
  // What the document took before is added to the stock: 2 and 5 cover 7. With -2 and 5 only 3 are
  // there, but keeping the former 5 is still allowed. Too much of one item gives one message,
  // however many lines share it.
  const lines = quantities.map((inoutSl) => ({ ...blankGoodsLine(), item: item(1), inoutSl }))
  expect(shortages(lines, new Map([[1, stock]]), [{ goodsId: 1, inoutSl: own }])).toHaveLength(asked)
})

it('asks about the last ones again when somebody else was quicker', () => {
  const lines = [{ ...blankGoodsLine(), item: item(1), inoutSl: '5' }]
  // Nothing is there any more, which alone would pass as uncounted; the 5 counted earlier make it
  // a shortage.
  expect(shortages(lines, new Map([[1, 0]]), [], new Map([[1, 5]]))).toHaveLength(1)
})

it('names who takes a delivery only together with their company', () => {
  const delivered = { ...blankInout(), sendgoodsLinkmanId: 7, sendgoodsLinkmanName: '王工' }
  expect(sentGoodsInout({ ...delivered, dmPartnerId: '3' }, true)).toMatchObject({ dmPartnerId: '3', sendgoodsLinkmanId: 7 })
  // The blank model has no partner, so the contact's id is left out although it is set.
  expect(sentGoodsInout(delivered, true)).not.toHaveProperty('sendgoodsLinkmanId')
})
