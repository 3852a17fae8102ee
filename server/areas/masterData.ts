/*
 * Answers the requests by which forms load their choices: subjects, accounts, partners, staff,
 * types and the like. Most endpoints take an empty body and pass the member, or his transaction
 * and company, to a list function of the books. Some answers are arrays and some are objects keyed
 * by id, and callers depend on which one they get. The users of a right are the exception: that
 * request comes from a user, who names the company himself, so the handler checks his membership.
 */
import type { DmAccount, DmCommon, DmType, GoodsTypeList } from '@/api/masterData'
import { companyUsers } from '../books/people/companyUsers'
import { accountRight } from '../books/masterData/accountManagers'
import { accounts, codeItems, depts, employees, goodsTypes, moneyRates, partners, projects } from '../books/masterData/lists'
import { subjects } from '../books/masterData/subjects'
import { accountTypeNames, deptTypeNames } from '../books/masterData/typeNames'
import { identifyMember, type Member } from '../http/access'
import { post } from '../http/endpoint'
import { optionalId, text, whole } from '../http/fields'
import { forbid } from '../http/refusal'

/**
 * Of two rows with the same id the later one stays, and no rows give an empty object. Whole-number
 * keys are read back in ascending order, so the order of the rows is lost.
 */
const byId = <Row>(rows: Row[], idOf: (row: Row) => number) => Object.fromEntries(rows.map((row) => [idOf(row), row]))

/**
 * The type is fixed when the endpoint is declared, and the member comes with each request.
 */
const itemsOf =
  (dmType: DmType) =>
  (member: Member): Promise<DmCommon[]> =>
    codeItems(member, { dmType })

/** What the forms of all areas choose from: every member reads it. */
export const masterData = [
  post('/app/dm/getBalanceKmByCompanyId', {}, async ({ tx, company }) =>
    byId(await subjects(tx, company.companyId), (row) => row.dmBalanceKmId),
  ),
  post('/app/dm/getAccountsByCompanyId', {}, async (member): Promise<DmAccount[]> => {
    // Asked once for the member; the answer is a function that tells for each account whether he
    // is free to use it.
    const isFree = await accountRight(member.tx, member.company, member.userId)
    // Barred accounts stay in the list and are marked, so that callers can still show their names.
    return (await accounts(member)).map((row) => ({ ...row, isBarred: !isFree(row.accountId) }))
  }),
  post('/app/dm/getProjectsByCompanyId', {}, (member) => projects(member)),
  post('/app/dm/getPartnersByCompanyId', {}, (member) => partners(member)),
  post('/app/dm/getDeptsByCompanyId', {}, (member) => depts(member)),
  post('/app/dm/getEmployeesByCompanyId', {}, (member) => employees(member)),
  post('/api/dm/getSalermansByCompanyId', {}, (member) => employees(member)),
  post('/api/dm/getMoneyRateByCompanyId', {}, (member) => moneyRates(member)),
  post('/app/dm/getUsersByCompanyId', {}, ({ tx, company }) => companyUsers(tx, company.companyId)),

  post(
    '/api/dm/getUsersByRightId',
    { who: 'user', body: { companyId: optionalId('公司'), rightId: text('权限', 20) } },
    async ({ tx, userId, body }) => {
      // This comes before the membership check, so a request without a company, or with company 0,
      // gets an empty list and no refusal.
      if (!body.companyId) return []
      // The company comes from the body and could be anyone's, so membership has to be settled
      // before its users are read.
      if (!(await identifyMember(tx, userId, body.companyId))) forbid('您不是这家公司的成员')
      return companyUsers(tx, body.companyId, body.rightId)
    },
  ),

  post('/api/dm/getAccountTypeNamesByCompanyId', {}, () => accountTypeNames),
  post('/api/dm/getDeptTypeNamesByCompanyId', {}, () => deptTypeNames),

  post('/api/ysyfyj/ysyfyj-dm-types-get', {}, itemsOf('YSYFYJTYPE')),
  post('/api/baoxiao/get-bx-fee-types', {}, itemsOf('BAOXIAOFEE_TYPE')),
  post('/api/project/pm-get-project-types', {}, itemsOf('PROJECTTYPE')),
  post('/api/dm/getBalanceHwsByCompanyId', {}, itemsOf('BALANCEHW')),
  post('/api/baoxiao/get-bx-types', { unread: ['dmType'] }, async (member) =>
    byId(await codeItems(member, { dmType: 'BAOXIAODAN_TYPE' }), ({ dmId }) => dmId),
  ),

  post(
    '/api/goods/goods-type-list',
    { body: { goodsMenu: whole('物品菜单', { max: 9, fallback: 0 }) } },
    async (member): Promise<GoodsTypeList> => {
      const found = await goodsTypes(member, member.body.goodsMenu)
      // The keyed object can't carry the order of the rows, so topOrder gives it for those on top.
      // If 7, 2 and 4 are found in this order and 2 isn't on top, it is '7;4'.
      return {
        goodsType: byId(found, (row) => row.goodsType),
        topOrder: found
          .filter(({ isTop }) => isTop)
          .map((row) => row.goodsType)
          .join(';'),
      }
    },
  ),
]
