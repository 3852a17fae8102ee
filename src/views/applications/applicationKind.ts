/*
 * Describes applications for funds to the shared screens for filed records: what a row and the
 * detail page show, where editing and approval lead, and which calls remove an application or hand
 * it over for payment. The functions take the ApplyRow they are given and keep no state. Routes
 * get just the ids, while the two calls that change something go through seen().
 */
import { removeApply, submitApplyCnfk } from '@/api/applications'
import { routeTo } from '@/app/routeTable'
import type { FiledKind } from '@/components/filing/filedKind'
import type { ApplyRow } from '@/store/applications/apply'
import type { ApplicationsAsked } from '@/store/applications/query'
import { dateMinFormat, numberFormat } from '@/utils/formatUtil'
import { right } from '@/utils/rightNames'

const one = ({ companyId, applyId }: ApplyRow) => ({ companyId, applyId })
/**
 * Adds the lastupdateTime that the row was loaded with, so a removal or hand-over carries the
 * state the user was looking at.
 */
const seen = (application: ApplyRow) => ({ ...one(application), lastupdateTime: application.lastupdateTime, applyMenu: 'M' as const })

const amount = ({ applyJe, moneyJldw }: ApplyRow) => numberFormat(applyJe) + moneyJldw
const quantity = ({ applySl, applySljldw }: ApplyRow) => numberFormat(applySl) + applySljldw

/**
 * Shared by the list and the detail page. `show` returns the text itself, so an empty or null one
 * is falsy.
 */
const reason = [
  { label: '申请事由', value: 'applySm', show: ({ applySm }: ApplyRow) => applySm },
  { label: '银行信息', value: 'applyBz', show: ({ applyBz }: ApplyRow) => applyBz },
] as const
const partner = { label: '对方单位', value: 'dmPartnerName', show: ({ dmPartnerName }: ApplyRow) => dmPartnerName } as const

export const applicationKind: FiledKind<ApplyRow, ApplicationsAsked> = {
  title: '用款申请',
  leaving: '退出用款申请列表页面',
  paid: 'cnSfStatus',
  paidOptions: [
    { _key: '1', _label: '已付款记账' },
    { _key: '-1', _label: '未付款记账' },
    { _key: '9', _label: '仅显示已终止的申请单' },
  ],

  date: '申请日期',
  titleField: ({ applyRq, applyUserName }) => `${applyRq}（${applyUserName}）`,
  lines: [
    {
      label: '申请金额 / 数量',
      // A quantity of 0 or null leaves the amount alone. Otherwise both stand on one line, with a
      // non-breaking space before the slash.
      value: (application) => amount(application) + (application.applySl ? `\u00a0/ ${quantity(application)}` : ''),
      valueClass: 'amount',
    },
    ...reason,
    partner,
  ],
  detailTitle: ({ applyCode }) => `详情（${applyCode}）`,
  detailLines: [
    [
      { label: '申请日期', value: 'applyRq' },
      { label: '申请人', value: 'applyUserName' },
      { label: '申请金额', value: amount, valueClass: 'amount', show: ({ applyJe }) => applyJe },
      { label: '申请数量', value: quantity, show: ({ applySl }) => applySl },
      ...reason,
    ],
    [
      partner,
      { label: '归属项目', value: 'dmProjectName', notSure: true },
      { label: '归属部门', value: 'dmDeptName', notSure: true },
      { label: '经办人', value: 'employeeName', notSure: true },
      { label: '附加票据', value: 'applyPics', type: 'file' },
      { label: '最近修改', value: ({ lastupdateTime }) => dateMinFormat(lastupdateTime) },
    ],
  ],
  state: '申请状态',
  handed: '已提交至付款记账',

  add: 'ApplyAdd',
  form: (application) => routeTo('ApplyEdit', one(application)),
  approval: (application) => routeTo('ApplySp', one(application)),
  remove: (application) => removeApply(seen(application)),
  removal: '确定要删除当前用款申请记录吗？',
  // Serves both the submission and the rollback below; only actionType tells them apart.
  pass: (application, actionType) => submitApplyCnfk({ ...seen(application), actionType }),
  to: { label: '直接提交付款记账', ask: '确实要直接提交付款记账吗？', right: right.payApplications },
  rollback: { label: '从付款记账处撤回', ask: '确实要从付款记账处撤回吗？' },
}
