/*
 * Fills a fresh company through the server's own API, leaving rows of many kinds for pages to
 * show. asked binds a person to a request function, and busyCompany uses it first as the admin,
 * then once for each of two filers. The order follows the ids: account, employee, department,
 * partner and project come first because later records link to them, and the member is made late,
 * just before the approvals that need two people. What comes back is the member, not the admin who
 * entered most of the data.
 */
import type { APIRequestContext } from '@playwright/test'
import { newMemberAs, newPerson, type Person } from './people'
import { today } from './screen'

const month = today().slice(0, 7)
const subjects = { sales: 5100003, stationery: 5500004 }

/** Asks the server as this person, in their company. Bodies can hold lists. */
const asked =
  (request: APIRequestContext, { subjectId, companyId }: Person) =>
  async <T>(path: string, body: object = {}): Promise<T> => {
    const response = await request.post(path, { data: { companyId, ...body }, headers: { subjectId } })
    // Parsed before the status is checked, because the error thrown for a failed call quotes the
    // server's msg. One failed call therefore stops the whole set-up.
    const { data, msg } = await response.json()
    if (!response.ok()) throw new Error(`${path}: ${msg}`)
    return data
  }

/** Somebody whose company has some records of each kind, with what they are linked to. */
export async function busyCompany(request: APIRequestContext, roleId: number) {
  const admin = await newPerson(request)
  const ask = asked(request, admin)
  // The paged queries wrap their rows once more, hence the second data. The limits come last in
  // the spread, so a filter in body can't change them.
  const rowsOf = async <Row>(path: string, body: object = {}) =>
    (await ask<{ data: Row[] }>(path, { ...body, startLimit: 0, countLimit: 9 })).data

  const setUp = (configCode: string, config: object) =>
    ask('/api/company/set-company-config', { configCode, configName: '配置', configValue: JSON.stringify(config) })
  await setUp('ccc_goods_menu_jsons', { menu_0: { is_avalible: 1, goods_type_valid: 1 }, menu_1: { title: '包装', is_avalible: 1 } })

  // Read before 基本户 is created, so the account taken is one the company already had.
  const [{ accountId }] = await ask<{ accountId: number }[]>('/api/account/list-account-ye')
  await ask('/api/account/create', { accountName: '基本户', accountType: 'BANK', dmMoneyRateId: 1 })
  const { employeeId } = await ask<{ employeeId: number }>('/api/employee/create', { employeeName: '老王' })
  const { dmDeptId } = await ask<{ dmDeptId: number }>('/api/dept/create', { deptName: '门店', isFromCrm: 1 })
  await ask('/api/partner/crm-create', { partnerName: '实验小学', partnerLxr: '王老师' })
  // The id comes from a query, not from the create call. The first row will do because this set-up
  // makes just one partner.
  const [{ dmPartnerId }] = await rowsOf<{ dmPartnerId: number }>('/api/partner/crm-query')
  await ask('/api/project/pm-create', { projectName: '春季展会', projectJe: 5000, dmPartnerId })
  const [{ dmProjectId }] = await rowsOf<{ dmProjectId: number }>('/api/project/pm-query')
  const links = { dmPartnerId, dmProjectId, dmDeptId, employeeId }

  // The amount stays positive and balanceIncPay carries the direction, which also picks the
  // subject. more is spread last and can override the links or add a flag such as ysyfBj.
  const book = (balanceIncPay: 1 | -1, balanceJe: number, more: object = {}) =>
    ask('/api/accountBalance/create', {
      ...{ accountId, balanceIncPay, balanceJe, balanceRq: today(), isMultiDetail: 0 },
      dmBalanceKmId: balanceIncPay === 1 ? subjects.sales : subjects.stationery,
      ...{ ...links, ...more },
    })
  await book(1, 9000, { balanceZy: '零售' })
  await book(-1, 120, { balanceZy: '签字笔' })
  await book(1, 500, { balanceZy: '定金', ysyfBj: 1 })
  await ask('/api/report-balance/build-report-month', { yyyyMM: month })

  for (const shouldIncPay of [1, -1]) {
    const debt = {
      shouldIncPay,
      dmBalanceKmId: shouldIncPay === 1 ? subjects.sales : subjects.stationery,
      ywjyRq: today(),
      shouldRq: today(),
    }
    const owe = (shouldJe: number) => ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', { ...debt, ...links, shouldJe })
    // The awaits inside the array run one after the other. For each direction this leaves 100 and
    // 200 merged, and a separate 300 of which 20 is set off.
    const [first, second] = [await owe(100), await owe(200)]
    await ask('/api/should-inc-pay/merge', { shouldIncPay, shouldIncPayIds: [first.shouldIncPayId, second.shouldIncPayId].join() })
    const { shouldIncPayId } = await owe(300)
    await ask('/api/should-inc-pay/cancel-other-create', { shouldIncPay, shouldIncPayId, ywTitle: '抵扣', cancelJe: 20, cancelRq: today() })
    await ask('/api/ysyfyj/create-init', { balanceIncPay: shouldIncPay, initYsyfyj: 1, ysyfyjJe: 80, ywjyRq: today(), ...links })
  }

  await ask('/api/stuff/create-jldw', { jldwName: '个', orderby: 1, isAvailable: 1 })
  const [{ dmJldwId: stuffJldw }] = await ask<{ dmJldwId: number }[]>('/api/stuff/list-jldws')
  await ask('/api/stuff/create-stuff', { stuffName: '螺丝', stuffJldw1: stuffJldw, orderby: 1, isAvailable: 1 })
  const [{ stuffId }] = await rowsOf<{ stuffId: number }>('/api/stuff/query-stuff')
  const [{ storeId }] = await ask<{ storeId: number }[]>('/api/stuff/list-warehouses')
  // One line of 5 at 10 makes the total of 50 that the orders and the stock movements state. The
  // list travels as a JSON string inside the JSON body.
  const lines = JSON.stringify([{ stuffId, stuffName: '螺丝', stuffJldw, stuffSl: 5, stuffDj: 10, storeId }])
  for (const kind of ['GH', 'XH']) {
    const order = {
      stuffOrderType: kind,
      stuffOrderRq: today(),
      stuffOrderReceiveRq: today(),
      stuffOrderTotalJe: 50,
      orderDetailList: lines,
    }
    // Each kind gets two orders: this one has a partner and is audited, the second has neither.
    const stuffOrderIds = await ask('/api/stuff/create-stuff-order', { ...order, dmPartnerId })
    await ask('/api/stuff/audit-stuff-order', { stuffOrderIds, spStatus: 1 })
    await ask('/api/stuff/create-stuff-order', order)
    await ask('/api/stuff/create-stuff-inout', { stuffInoutType: kind, stuffInoutRq: today(), stuffInoutJe: 50, inoutDetailList: lines })
  }

  for (const goodsMenu of [0, 1]) {
    await ask('/api/goods/create', { goodsMenu, goodsName: '纸箱', goodsCgdj: 2, goodsXsdj: 3, goodsJldw: '个' })
    const [{ goodsId }] = await rowsOf<{ goodsId: number }>('/api/goods/query', { goodsMenu })
    for (const inOrOut of [1, -1]) {
      const detailList = [{ goodsId, goodsXsdj: 3, inoutSl: inOrOut === 1 ? 9 : 2 }]
      await ask('/api/goods-inout/create', { goodsMenu, inOrOut, inoutRq: today(), detailList, ...links })
    }
  }

  const bought = { assetsJe: 5000, assetsRq: today(), useYears: 3, leftRate: 0 }
  for (const assetsName of ['电脑', '打印机']) await ask('/api/assets/create', { assetsName, assetsCode: assetsName, ...bought })
  const [{ assetsId }] = await rowsOf<{ assetsId: number }>('/api/assets/query')
  await ask('/api/assets/log-borrow', { assetsId, employeeId, employeeName: '老王', beginRq: today() })

  for (const isOutput of [0, 1]) {
    // The figures agree with each other: 200 at 0.13 is 26, and together 226.
    const amounts = { invoiceAmounts: 200, invoiceRate: 0.13, invoiceRateAmounts: 26, invoiceTotal: 226 }
    await ask('/api/invoice/create', { isOutput, invoiceType: 1, invoiceDate: today(), ...amounts, dmPartnerId })
  }

  const [{ tplId }] = await ask<{ tplId: number }[]>('/api/salary/template-list')
  await ask('/api/salary/create', { tplId, copyLast: '0', yyyyMM: month, name: '工资', bzu: '' })
  const [{ salaryMainId }] = await rowsOf<{ salaryMainId: number }>('/api/salary/query')
  await ask('/api/salary/detail-create', {
    salaryMainId,
    employeeId,
    deptName: '门店',
    employeeName: '老王',
    c01: '3000',
    c03: '3000',
    c06: '3000',
  })

  const firstOf = async (path: string) => Object.values(await ask<Record<string, { dmId: number }>>(path))[0].dmId
  const feeList = [{ feeTypeDmId: await firstOf('/api/baoxiao/get-bx-fee-types'), feeJe: 100 }]
  // Describes both kinds of paper as data, so that one loop can file them. key names the id both
  // in the rows that are read and in the bodies that are sent.
  const papers = [
    {
      ...{ ywType: 'BAOXIAO', key: 'baoxiaoId', create: '/api/baoxiao/create', list: '/api/baoxiao/query-self', pay: '/api/baoxiao/cnfk' },
      fields: { baoxiaoTypeDmId: await firstOf('/api/baoxiao/get-bx-types'), baoxiaoRq: today(), feeList, dmProjectId, dmDeptId },
    },
    {
      ...{ ywType: 'APPLY_M', key: 'applyId', create: '/api/apply/create', list: '/api/apply/query', pay: '/api/apply/submit-to-cnfk' },
      fields: { applyRq: today(), applyJe: 100, applySm: '采购', dmProjectId, dmDeptId, dmPartnerId },
    },
  ]

  const member = await newMemberAs(request, admin, roleId)
  // Asked after the member exists, so the member is found here if the role brings this right.
  // Otherwise checker is undefined and the salary isn't submitted.
  const approvers = await ask<{ userId: number; userName: string }[]>('/api/dm/getUsersByRightId', { rightId: '502100' })
  const checker = approvers.find(({ userName }) => userName === member.userName)
  if (checker) {
    await setUp('ccc_salary_jsons', { need_check: 1, check_user_1: String(checker.userId) })
    await ask('/api/salary/check-for-submit', { salaryMainId })
  }

  // What both have filed: a new one, one that waits for the other's approval, and one for the cashier.
  for (const filer of [admin, member]) {
    const file = asked(request, filer)
    const approver = approvers.find(({ userName }) => userName !== filer.userName)
    for (const { ywType, key, create, list, pay, fields } of papers) {
      // Takes the first row as the paper just created, so it has to be called before another is
      // filed. It reads again after add-step, because shenpiId is taken from the row as it is
      // then.
      const newest = async () => (await file<{ data: Record<string, number>[] }>(list, { startLimit: 0, countLimit: 1 })).data[0]
      await file(create, fields)
      if (approver) {
        await file(create, fields)
        await file('/api/shenpi/add-step', { ywType, ywId: (await newest())[key], operUserId: approver.userId })
        await file('/api/shenpi/submit-next-step', { shenpiId: (await newest()).shenpiId, spStatus: 'yes' })
      }
      // With an approver, the admin ends up with three of each paper and the member with two;
      // without one, with two and one.
      if (filer === admin) {
        await file(create, fields)
        await file(pay, { [key]: (await newest())[key], actionType: 'to' })
      }
    }
    await file('/api/work-log/create', { beginRq: today(), workPlan: '盘点', isOpen: 1 })
  }
  return member
}
