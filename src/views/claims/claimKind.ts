/*
 * Describes expense claims to the screens that work for any kind of filed record: what the list
 * and the details show, where the forms are, and which requests remove a claim or pass it on. Each
 * action gets the claim's row and takes from it only the fields it needs. Routes carry just the
 * keys, while requests that change a claim also carry its time of last change.
 */
import { cnfkBaoxiao, removeBaoxiao } from '@/api/claims'
import { routeTo } from '@/app/routeTable'
import type { FiledKind } from '@/components/filing/filedKind'
import type { OwnClaimsAsked } from '@/store/claims/query'
import type { ClaimRow } from '@/store/claims/rows'
import { dateMinFormat, numberFormat } from '@/utils/formatUtil'
import { right } from '@/utils/rightNames'

/**
 * A claim is identified by company and id together, so both go into every route and request here.
 */
const one = ({ companyId, baoxiaoId }: ClaimRow) => ({ companyId, baoxiaoId })
/**
 * Adds the time of last change as the row had it, so the request tells which state of the claim
 * the user was looking at.
 */
const seen = (claim: ClaimRow) => ({ ...one(claim), lastupdateTime: claim.lastupdateTime })

/**
 * One definition for the list and the details, so the amount looks the same in both.
 */
const amount = { label: '报销金额', value: ({ baoxiaoJe }: ClaimRow) => `${numberFormat(baoxiaoJe)}元`, valueClass: 'amount color-red' }

export const claimKind: FiledKind<ClaimRow, OwnClaimsAsked> = {
  title: '费用报销',
  leaving: '退出费用报销列表页面',
  paid: 'cnShiFuStatus',
  paidOptions: [
    { _key: '1', _label: '出纳已付款' },
    { _key: '-1', _label: '出纳未付款' },
    { _key: '9', _label: '仅显示已终止的报销单' },
  ],

  date: '报销日期',
  titleField: ({ baoxiaoRq, employeeName }) => `${baoxiaoRq}（${employeeName}）`,
  lines: [{ label: '编号', value: 'baoxiaoCode' }, { label: '报销单', value: 'dmBaoxiaodanTypeName' }, amount],
  detailTitle: ({ baoxiaoCode }) => `报销详情（${baoxiaoCode}）`,
  detailLines: [
    [
      { label: '报销日期', value: 'baoxiaoRq' },
      { label: '报销人', value: 'employeeName' },
      { label: '报销单', value: 'dmBaoxiaodanTypeName' },
      amount,
      { label: '报销事由', value: 'baoxiaoSm', notSure: true },
      { label: '备注', value: 'baoxiaoBz', notSure: true },
      { label: '归属项目', value: 'dmProjectName', notSure: true },
      { label: '归属部门', value: 'dmDeptName', notSure: true },
      { label: '对方单位', value: 'dmPartnerName', notSure: true },
    ],
    [
      { label: '附加票据', value: 'baoxiaoPics', type: 'file' },
      { label: '填单人', value: 'baoxiaoUserName' },
      { label: '最近修改', value: ({ lastupdateTime }) => dateMinFormat(lastupdateTime) },
    ],
  ],
  state: '报销状态',
  handed: '已交出纳待付款',

  add: 'BaoxiaoAdd',
  // Hands over only the keys, not the row, so the form has to get the claim by them.
  form: (claim) => routeTo('BaoxiaoEdit', one(claim)),
  approval: (claim) => routeTo('BaoxiaoSp', one(claim)),
  remove: (claim) => removeBaoxiao(seen(claim)),
  removal: '确定要删除当前报销单吗？',
  // One request serves more than one step; `actionType` comes from the caller and says which is
  // meant.
  pass: (claim, actionType) => cnfkBaoxiao({ ...seen(claim), actionType }),
  to: { label: '直接交出纳付款', ask: '确实要交给出纳付款吗？', right: right.handOverClaims },
  rollback: { label: '从出纳处撤回', ask: '确实要从出纳处撤回吗？' },
}
