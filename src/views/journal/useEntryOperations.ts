/*
 * Provides what can be done with an opened journal entry: deleting it, converting it to the form
 * with detail lines, or going on to the edit form. Deleting and converting run through one
 * useAction, which is given the question to ask and the work to do, and whose working state goes
 * to the screen. The rights handed in decide which buttons appear, and the callbacks handed in
 * close the sheet and bring the list up to date.
 */
import { showToast } from 'vant'
import { accountBalanceUpdateOnlyToMultiDetail } from '@/api/journal'
import type { Operations } from '@/components/lists/listConfig'
import { forGood, useAction } from '@/store/kit/action'
import { useRjzStore } from '@/store/journal/rjz'
import { useUserStore } from '@/store/session/user'
import { isOn } from '@/utils/optionTables'
import { forgetAccounts } from './entry/forgetBalances'
import { wayToForm } from './entry/wayToForm'
import type { EntryDetail } from './list/detailLines'
import { tellTooOld, type EntryRights } from './list/entryRights'

const convertQuestion = [
  '确实要将本笔日记账改为含明细方式，日记账含明细方式可以包含多科目多部门',
  '',
  '修改后,',
  '原数据将转为一笔明细',
  '一旦修改成功将不能还原，',
  '确定继续？',
].join('\n')

interface Screen {
  rights: EntryRights
  closeSheet: () => void
  /** Reads the list anew. */
  reload: () => Promise<unknown>
  /** The configuration, too. */
  refresh: () => Promise<unknown>
}

/** What can be done with the entry that the journal list has opened. */
export function useEntryOperations({ rights, closeSheet, reload, refresh }: Screen) {
  const rjz = useRjzStore()
  const { working, run } = useAction()
  const { isRecent, isOperable, mayDelete, mayModify } = rights

  /** Without an answer an entry may be gone all the same. */
  function lookAgain(error: unknown): never {
    forgetAccounts()
    // The list is renewed without waiting, and a failure of that is dropped, so the error of the
    // deletion itself is the one thrown below.
    rjz.queryData.renew(rjz.queryParams, rjz.pageSize).catch(() => {})
    // Throwing again keeps the deletion a failure for run; returning would make it look like a
    // success.
    throw error
  }

  function remove(entry: EntryDetail) {
    closeSheet()
    return run({
      ask: forGood({ title: '确定要删除当前记录？' }),
      work: () => rjz.doDeleteRecord(entry).catch(lookAgain),
      done: '删除成功',
      failed: '删除失败',
      // The held detail and the account balances still include the deleted entry, so both are
      // dropped before the list is read again.
      then: () => {
        rjz.detailData.clear()
        forgetAccounts()
        return reload()
      },
    })
  }

  const convert = ({ balanceId }: EntryDetail) =>
    run({
      ask: { title: '提示', message: convertQuestion, messageAlign: 'left' },
      // Tells its own success and failure, which is why no done or failed text is given. After a
      // failure it returns early, so the sheet stays open and nothing is refreshed.
      async work() {
        try {
          await accountBalanceUpdateOnlyToMultiDetail({ companyId: useUserStore().getCurrentCompanyId(), balanceId })
        } catch {
          return showToast('转换失败')
        }
        closeSheet()
        showToast('转换成功')
        // Not awaited, so the action ends without waiting for the new configuration and list.
        void refresh()
      },
    })

  // Needs the setting to be on, an entry without detail lines and an account; the last operand
  // makes the result an id rather than a boolean, and a missing id counts as no.
  const canConvert = ({ isMultiDetail, accountId }: EntryDetail) => isOn(rjz.conf.valid_multi_detail) && !isMultiDetail && accountId

  const operations: Operations<EntryDetail> = {
    show: isOperable,
    left: [
      { label: '删除', labelClass: 'color-red', show: (entry) => isRecent(entry) && !entry.checkBankId && mayDelete(), onClick: remove },
      {
        label: '已超过允许修改的天数',
        labelClass: 'color-disabled',
        // The opposite of the condition for 删除, so the notice and that button do not appear
        // together.
        show: (entry) => !isRecent(entry),
        onClick: () => (closeSheet(), tellTooOld()),
      },
    ],
    right: [
      { label: '修改为含明细', show: (entry) => isRecent(entry) && canConvert(entry) && mayModify(), onClick: convert },
      { label: '修改', show: isRecent, to: wayToForm },
    ],
    onClick: closeSheet,
  }

  return { working, operations }
}
