/*
 * Defines the lines of an entry's sheet, each with a label, a value and often a condition for
 * showing it. `detailLines` picks them by name in the order a screen asks for, replaces labels
 * where captions are given, and puts the user-defined fields where `userFields` stands. `allLines`
 * is a ready order for such a call. The functions run later, against the `EntryDetail` that the
 * sheet shows.
 */
import { h } from 'vue'
import type { AccountBalance, BalanceDetail, ProjectShare } from '@/api/journal'
import type { AttachmentItem } from '@/components/files/attachments'
import type { DetailField } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import { dateFormat, numberFormat, priceFormat } from '@/utils/formatUtil'
import { colourOf, invoiceBalance, sumOf } from './cardLines'
import EntryLines from './EntryLines.vue'
import UnfoldingLines from './UnfoldingLines.vue'

/** An entry with all that its sheet shows, whichever store has read it. */
export interface EntryDetail extends Omit<AccountBalance, 'balancePics'> {
  /**
   * Wider than the member it replaces, which is why that one is omitted above: an interface can't
   * widen an inherited member.
   */
  balancePics: string | readonly AttachmentItem[]
  /**
   * May be empty, as in an entry made from a list row; the project line then falls back to plain
   * text.
   */
  projects: ProjectShare[]
  list_abdetail: BalanceDetail[]
  createUserName: string
  updateUserName: string
  /** What of it belongs to the project or department whose entries are listed. */
  part?: number
  /** The filled user-defined fields. */
  userFields: { text: string; value: string }[]
}

type Line = DetailField<EntryDetail>

/**
 * With shares, the text unfolds into one line for each project and its amount; without them the
 * text stands alone.
 */
const shares = ({ projectNameOnlyShow, projects }: EntryDetail) =>
  projects.length
    ? h(UnfoldingLines, {
        text: projectNameOnlyShow,
        lines: projects.map(({ projectName, balanceProjectJe }) => ({ text: projectName, value: numberFormat(balanceProjectJe) })),
      })
    : projectNameOnlyShow

/**
 * Taken by position, so the order within `bookedLines` matters here.
 */
const [bookedBy, booked, changedBy, changed] = bookedLines

/**
 * `satisfies` checks every line but keeps the exact keys, from which `Name` is derived. A new line
 * can therefore be asked for by name at once.
 */
const lines = {
  part: {
    label: '归属金额',
    value: ({ part = 0, notdbMoneyJldw }) => numberFormat(part) + notdbMoneyJldw,
    // Carries the colour of income or expense in place of `sum`, which drops its own as soon as a
    // part is given.
    valueClass: (entry) => `amount ${colourOf(entry)}`,
    // Compared with undefined, so that a part of 0 is still shown.
    show: ({ part }) => part !== undefined,
  },
  sum: { label: '交易金额', value: sumOf, valueClass: (entry) => (entry.part !== undefined ? 'amount' : `amount ${colourOf(entry)}`) },
  date: { label: '交易日期', value: ({ balanceRq }) => dateFormat(balanceRq) },
  project: { label: '归属项目', value: shares, show: ({ projectNameOnlyShow }) => projectNameOnlyShow },
  account: { label: '交易账户', value: 'accountName' },
  partner: { label: '对方单位', value: 'partnerNameOnlyShow', notSure: true },
  subject: { label: '收支科目', value: 'balanceKmNameOnlyShow' },
  summary: { label: '摘要', value: 'balanceZy', notSure: true },
  lines: {
    label: '明细',
    value: ({ list_abdetail }) => h(EntryLines, { lines: list_abdetail }),
    show: ({ list_abdetail }) => list_abdetail.length,
  },
  month: { label: '账期', value: 'reportYearmonthOnlyShow', notSure: true },
  dept: { label: '归属部门', value: 'deptNameOnlyShow', notSure: true },
  price: { label: '单价', value: ({ notdbBalanceDj }) => priceFormat(notdbBalanceDj), show: ({ notdbBalanceDj }) => notdbBalanceDj },
  count: { label: '数量', value: 'balanceSl', notSure: true },
  hw: { label: '货物', value: 'balanceHwNameOnlyShow', notSure: true },
  salesman: { label: '业务人员', value: 'salermanNameOnlyShow', notSure: true },
  handler: { label: '经办人', value: 'employeeNameOnlyShow', notSure: true },
  advance: { label: '是否挂账', value: () => '挂账', show: ({ ysyfBj }) => Number(ysyfBj) },
  code: { label: '记账编号', value: 'balanceCode', notSure: true },
  invoiceSum: {
    label: '发票金额',
    value: ({ invoiceTotalJe }) => `${numberFormat(invoiceTotalJe)}元`,
    // A total of 0 leaves the line out, just as a missing one does.
    show: ({ invoiceTotalJe }) => invoiceTotalJe,
  },
  invoiceBalance: { label: '发票余额', value: invoiceBalance, show: ({ notdbInvoiceNeedJe }) => notdbInvoiceNeedJe !== -1 },
  invoiceDate: { label: '发票日期', value: ({ invoiceLastRq }) => dateFormat(invoiceLastRq), show: ({ invoiceLastRq }) => invoiceLastRq },
  pictures: { label: '附加票据', value: 'balancePics', type: 'file' },
  bookedBy,
  booked,
  changedBy,
  changed,
} satisfies Record<string, Line>

/** As many as a company can define. */
const userFields = Array.from({ length: 5 }, (_, at): Line => ({
  // Throws where the entry has fewer fields than `at` requires, so `show` must be asked before the
  // label or value is read.
  label: ({ userFields }) => userFields[at].text,
  value: ({ userFields }) => userFields[at].value,
  // With two filled fields, places 0 and 1 give objects and places 2 to 4 give undefined, which
  // hides those lines.
  show: ({ userFields }) => userFields[at],
}))

/**
 * `userFields` is added by hand, because it stands for several lines and is no key of `lines`.
 */
type Name = keyof typeof lines | 'userFields'

/** The sheet of an entry, from top to bottom. What the entry doesn't hold is left out. */
export const detailLines = (order: readonly Name[], captions: Partial<Record<Name, Line['label']>> = {}) =>
  order.flatMap((name): Line[] =>
    name === 'userFields' ? userFields : [{ ...lines[name], ...(captions[name] && { label: captions[name] }) }],
  )

/**
 * Leaves out `part` and `advance`; a sheet that needs them has to name them in an order of its
 * own.
 */
export const allLines = [
  'sum',
  'date',
  'project',
  'account',
  'partner',
  'subject',
  'summary',
  'lines',
  'month',
  'dept',
  'price',
  'count',
  'hw',
  'salesman',
  'handler',
  'code',
  'userFields',
  'invoiceSum',
  'invoiceBalance',
  'invoiceDate',
  'pictures',
  'bookedBy',
  'booked',
  'changedBy',
  'changed',
] as const satisfies Name[]
