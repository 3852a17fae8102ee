/*
 * Takes the requests that write to the journal: booking, changing, moving, splitting into lines,
 * removing and transferring entries, plus asking for the next code. Each endpoint states its
 * rights and the fields of its body, and its handler turns that body into entry fields for the
 * ledger's functions. A change is handed over either as plain fields or as a function of the entry
 * before it. Where a request can be a trial, the same closure is either run directly or given to
 * tryCorrection.
 */
import { right, toBook, toChangeEntries } from '@/utils/rightNames'
import { unmark } from '../../books/advances/entries'
import { tryCorrection } from '../../books/journal/correction'
import { book, change, remove, transfer, type Entry } from '../../books/ledger'
import { nextCode } from '../../books/records/codes'
import { needUnchanged } from '../../books/records/unchanged'
import { takeAlong } from '../../books/writeOffs/along'
import { accountBalance } from '../../db/journal'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { along, amount, day, flag, id, optionalId, pictures, text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { simpleEntry, wholeEntry } from './entryOf'
import { balanceId, entryFields } from './fields'

/**
 * Its name is also the name of the request field, since the body below uses it in shorthand.
 */
const newAccountId = id('交易账户')
const none = optionalId('所选项')

/** Gives the entry one value, its lines included. */
const withValue = (field: 'dmBalanceKmId' | 'dmProjectId' | 'dmDeptId', value: number) => (before: Entry) => ({
  [field]: value,
  lines: before.lines?.map((line) => ({ ...line, [field]: value })),
  ...(field === 'dmProjectId' && { shares: [] }),
})

/**
 * Given to change as a function, so it sees the entry as it stood. It copies the entry's whole
 * amount into one line: an entry of 90 gets a single line of 90 with the same subject, project and
 * department. Partner and employee stay out, as lines don't carry them.
 */
function asOneLine({ shares = [], lines = [], ...entry }: Entry): Partial<Entry> {
  if (lines.length) refuse('该记录已经是含明细的记录')
  if (shares.length) refuse('该记录分摊到多个项目，不能改为含明细')
  const { balanceJe, dmBalanceKmId, balanceZy, reportYearMonth, dmProjectId, dmDeptId, dmSalermanId, balanceHwId, balanceSl, balanceDj } =
    entry
  return {
    lines: [
      { balanceJe, dmBalanceKmId, balanceZy, reportYearMonth, dmProjectId, dmDeptId, dmSalermanId, balanceHwId, balanceSl, balanceDj },
    ],
  }
}

export const entries = [
  post(
    '/api/accountBalance/create',
    { rights: toBook, unread: ['isMultiProject'], body: { ...entryFields, accountId: id('交易账户') } },
    async (member) => {
      // Whether isMultiDetail was sent at all tells the forms apart: undefined means the simple
      // form, while false is the full form of an entry without lines.
      const { accountId, isMultiDetail } = member.body
      const entry = isMultiDetail === undefined ? await simpleEntry(member, member.body) : await wholeEntry(member, member.body)
      return { balanceId: await book(member, { accountId, ...entry }) }
    },
  ),

  post(
    '/api/accountBalance/update',
    {
      rights: toChangeEntries,
      unread: ['accountId', 'isMultiProject'],
      body: { ...entryFields, along, isTrial: flag(), balanceId, checkcode: checkCode('balance', 'balanceId') },
    },
    async (member) => {
      const { balanceId, isMultiDetail, along, isTrial } = member.body
      const entry = isMultiDetail === undefined ? await simpleEntry(member, member.body) : await wholeEntry(member, member.body)
      const correct = async () => {
        // simpleEntry leaves ysyfBj out, so the test with "in" keeps a simple form from unmarking
        // an entry whose mark it never showed. The full form sends 0 for a cleared mark.
        if ('ysyfBj' in entry && !entry.ysyfBj) await unmark(member, balanceId)
        if (!isTrial) await takeAlong(member, { ywType: 'BALANCE', ywId: balanceId }, along, entry)
        await change(member, balanceId, (before, row) => {
          // The full form without lines yields an empty list, which would replace the lines that
          // the entry has got meanwhile. The simple form sends no lines and may pass.
          if (isMultiDetail === false && before.lines?.length) refuse('该记录已改为含明细的记录，请重新打开')
          needUnchanged(member, row)
          return entry
        })
      }
      return isTrial ? tryCorrection(member, balanceId, correct) : correct()
    },
  ),

  post(
    '/api/accountBalance/remove',
    { rights: [right.journal, right.removeEntries], unread: ['accountId'], body: { balanceId } },
    (member) => remove(member, member.body.balanceId),
  ),

  post(
    '/api/accountBalance/update-only-account',
    {
      rights: toChangeEntries,
      unread: ['accountId'],
      body: { isTrial: flag(), balanceId, newAccountId, newAccountIdCheckCode: checkCode('account', 'newAccountId') },
    },
    (member) => {
      const { balanceId, newAccountId: accountId, isTrial } = member.body
      const move = () => change(member, balanceId, { accountId })
      return isTrial ? tryCorrection(member, balanceId, move) : move()
    },
  ),

  post(
    '/api/accountBalance/update-item',
    {
      rights: [right.journal],
      unread: ['accountId'],
      body: { along, balanceId, dmBalanceKmId: none, dmPartnerId: none, dmProjectId: none, dmDeptId: none },
    },
    async (member) => {
      // dmPartnerId is taken apart because it belongs to the entry alone, whereas the other three
      // are repeated on its lines.
      const { balanceId, along, dmPartnerId, ...others } = member.body
      // Options left out or sent as 0 drop away: a dmDeptId of 7 beside three zeros leaves just
      // that pair.
      const chosen = Object.entries({ dmPartnerId, ...others }).filter(([, value]) => value > 0)
      if (chosen.length !== 1) refuse('请选择要修改的内容')
      // The cast hides that the field may be dmPartnerId. That does no harm, as withValue isn't
      // reached in that case.
      const [[field, value]] = chosen as [[keyof typeof others, number]]
      await takeAlong(member, { ywType: 'BALANCE', ywId: balanceId }, along, { [field]: value })
      return change(member, balanceId, dmPartnerId ? { dmPartnerId } : withValue(field, value))
    },
  ),

  post('/api/accountBalance/update-only-to-multiDetail', { rights: toChangeEntries, body: { balanceId } }, (member) =>
    change(member, member.body.balanceId, asOneLine),
  ),

  post('/api/accountBalance/get-max-code', { rights: [right.journal, right.book, right.changeEntries] }, (member) =>
    nextCode(member, accountBalance),
  ),

  post(
    '/api/accountBalance/create-account-to-account',
    {
      rights: toBook,
      unread: ['dmBalanceKmId', 'dmSalermanId', 'balanceHwId'],
      body: {
        fromAccountId: id('转出账户'),
        toAccountId: id('转入账户'),
        balanceJe: amount('转账金额'),
        balanceRq: day('交易日期'),
        balanceZy: text('摘要'),
        dmPartnerId: entryFields.dmPartnerId,
        dmProjectId: entryFields.dmProjectId,
        dmDeptId: entryFields.dmDeptId,
        employeeId: entryFields.employeeId,
        balancePicsJson: pictures,
      },
    },
    (member) => {
      const { balancePicsJson, ...entry } = member.body
      return transfer(member, { ...entry, balancePics: balancePicsJson })
    },
  ),
]
