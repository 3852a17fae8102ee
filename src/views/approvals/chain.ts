/*
 * Gives the submitter's page its actions on a chain of approvers: adding, replacing and removing
 * steps, marking the last one, and submitting, finishing, cancelling or withdrawing the approval.
 * Each goes through run() of useAction, except mark(), which just changes local ticks, and
 * sendTick(), which others call within their own work. Changes to single steps reload the record
 * and stay on the page; actions on the approval as a whole leave it. Identifiers are read from the
 * loaded record at the time of the action, so a reload is taken into account.
 */
import { h, reactive } from 'vue'
import { useRouter } from 'vue-router'
import {
  addShenpiStep,
  backOrRollBackShenpiStep,
  cancelShenpi,
  editShenpiStep,
  finishOrReturnShenpi,
  markFinishbaoxiaoSp,
  removeShenpiStep,
  submitShenpiStep,
} from '@/api/approvals'
import type { ApprovalStep } from '@/store/approvals'
import { confirmed, forGood, useAction } from '@/store/kit/action'
import type { Approved } from './approved'
import type { Step } from './layouts'

/** What an action on the approval names, and on the record before there is one. */
export const useNamed = ({ ywType, companyId, record }: Approved) => ({
  // To be called only once the record is loaded and has an approval: the assertions check nothing
  // at run time.
  approval: () => ({ companyId, shenpiId: record.value!.shenpiId!, shenpiIdCheckCode: record.value!.shenpiCheckcode! }),
  // The record's own checkcode goes out as ywIdCheckCode, and whoever filed it as ywUserId with a
  // check code of its own.
  record() {
    const { ywId, checkcode, filerId, filerCheckcode } = record.value!
    return { companyId, ywType, ywId, ywIdCheckCode: checkcode, ywUserId: filerId, ywUserIdCheckCode: filerCheckcode }
  },
})

const markQuestion = '标记为审批最后一步，当此审批人审批为同意时，流程自动审批完成！\n\n是否继续？'

/** What the submitter does with the chain of approvers. */
export function useChain(approved: Approved) {
  const { companyId, record, approval, reload } = approved
  const { run, working } = useAction()
  const named = useNamed(approved)
  const router = useRouter()
  const leave = () => router.back()

  /** Ticks that aren't sent yet, by step: they go with the next hand-over, and with a template. */
  const ticks = reactive(new Map<number, boolean>())
  // A local tick wins even when it is false, since ?? passes on only null and undefined. A step
  // saved with '1' and then unticked therefore counts as not last.
  const isLast = ({ stepId, isAutoFinishSp }: ApprovalStep) => ticks.get(stepId) ?? isAutoFinishSp === '1'

  // Sends the mark of the final step alone, as 1 or 0. With steps 11 and 12, a tick on 12 sends 1,
  // while a tick on 11 alone leaves the flag to 12's saved value. Needs a loaded approval with at
  // least one step.
  async function sendTick() {
    const { record, stepList } = approval.value!
    const flag = isLast(stepList.at(-1)!) ? 1 : 0
    await markFinishbaoxiaoSp({ companyId, shenpiId: record.shenpiId, shenpiIdCheckCode: record.checkcode, flag })
  }

  const steps: Record<Step, () => Promise<boolean>> = {
    submit: () =>
      run({
        ask: '确实要报送审批吗？',
        async work() {
          // The mark has to arrive before the approver gets the chain; if sending it fails,
          // nothing is submitted.
          await sendTick()
          await submitShenpiStep({ ...named.approval(), spStatus: 'yes' })
        },
        done: '提交审批成功',
        failed: '提交失败',
        leave,
      }),
    finish: () =>
      run({
        ask: '全部审批步骤都已经完成了吗？',
        work: () => finishOrReturnShenpi(named.approval()),
        done: '已完成审批',
        failed: '操作失败',
        leave,
      }),
    cancel: () =>
      run({
        ask: forGood('确定要取消并终止审批吗？\n取消审批后不能恢复！'),
        work: () => cancelShenpi(named.approval()),
        done: '已终止审批',
        failed: '操作失败',
        leave,
      }),
  }

  return {
    working,
    isLast,
    sendTick,
    ...steps,

    async mark(step: ApprovalStep) {
      // Taking a tick away needs no confirmation. Setting one does, and declining leaves the ticks
      // as they were.
      if (isLast(step)) ticks.set(step.stepId, false)
      else if (await confirmed({ title: '提示', message: markQuestion, messageAlign: 'left' })) ticks.set(step.stepId, true)
    },

    add: (operUserId: number) =>
      run({
        // Goes by the record instead of named.approval(), because the first approver is added
        // before there is an approval.
        work() {
          const { shenpiId, shenpiCheckcode } = record.value!
          return addShenpiStep({ ...named.record(), operUserId, shenpiId, shenpiCheckcode })
        },
        done: '添加成功',
        failed: '添加失败',
        then: reload,
      }),

    replace: ({ stepId, checkcode, shenpiId }: ApprovalStep, operUserId: number) =>
      run({
        work: () => editShenpiStep({ companyId, stepId, stepIdCheckCode: checkcode, shenpiId, operUserId }),
        done: '修改成功',
        failed: '修改失败',
        refusalsShown: true,
        then: reload,
      }),

    remove: ({ stepId, checkcode, operUserName }: ApprovalStep) =>
      run({
        ask: forGood({
          title: '提示',
          // Rendered as nodes, not as an HTML string, so the name appears as plain text whatever
          // characters it contains.
          message: () => h('span', ['确定要删除', h('span', { class: 'color-red' }, operUserName), '这一步审核吗？']),
        }),
        work: () => removeShenpiStep({ companyId, stepId, stepIdCheckCode: checkcode }),
        done: '删除成功',
        failed: '删除失败',
        then: reload,
      }),

    // Passes `leave` and no `then`: the page is left, not reloaded.
    withdraw: () => withdrawal(run, named, leave),
  }
}

/** Taken back from an approver, or an approver's own decision. */
export const withdrawal = (
  run: ReturnType<typeof useAction>['run'],
  named: ReturnType<typeof useNamed>,
  leave?: () => unknown,
  then?: () => unknown,
) =>
  run({
    ask: '确定要撤回审批吗？',
    work: () => backOrRollBackShenpiStep({ ...named.approval(), backOrRollback: 'rollback' }),
    done: '已撤回审批',
    failed: '撤回失败',
    then,
    leave,
  })
