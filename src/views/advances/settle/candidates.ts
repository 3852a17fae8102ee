/*
 * Builds the screens on which a user picks journal entries, claims or fixed assets to move into an
 * advance or to write it off. Each screen gives a source with its list, look, conditions and
 * linking call; `screen` adds what they share: reading the advance from the route, filling in the
 * first query, and following a row that is already linked. The query lives in the store, and a
 * successful pick is answered by `store.outdate`.
 */
import { reactive } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { addBalanceToYsyfyj, cancelYsyfyj, getYsyfyjByCancelId, type WrittenOffBy } from '@/api/advances'
import { queryAssetsFromExternal } from '@/api/assets'
import { queryBaoxiaoFromCancel } from '@/api/claims'
import type { ExternalBalance } from '@/api/journal'
import type { Agreed, Page } from '@/api/kit'
import { routeTo } from '@/app/routeTable'
import type { Candidates } from '@/components/candidates/candidates'
import { candidateConditions, pickerScreen } from '@/components/candidates/pickerScreen'
import { days, keyword, record, toggle, type Condition } from '@/components/lists/conditions'
import type { ListLook } from '@/components/lists/listConfig'
import { useYsyfyjStore } from '@/store/advances/ysyfyj'
import { claimRow, type ClaimRow } from '@/store/claims/rows'
import { useAction } from '@/store/kit/action'
import { pagedList } from '@/store/kit/pagedList'
import { slashName } from '@/store/kit/shownNames'
import { useCompanyStore } from '@/store/masterData/company'
import { last3MonthsRange } from '@/utils/dateUtil'
import { numberFormat } from '@/utils/formatUtil'
import { pickedDirections } from '@/views/journal/list/conditions'
import { candidateLines, journalCandidateLook, journalCandidates, wayOf } from '@/views/journal/select/candidates'
import { sideOf } from '../sides'

/**
 * Taken from the store's own parameters, so conditions can name just the fields that exist there.
 */
type Query = ReturnType<typeof useYsyfyjStore>['queryCancelParams']

/** A record belongs to one advance, or writes off one, or neither. */
type Linkable = Pick<ExternalBalance, 'ysyfyjId' | 'ysyfyjCancelId' | 'checkcode'>

/**
 * The advance being worked on, as the route tells it. `checkcode` goes back to the server with
 * each link request.
 */
interface Advance {
  companyId: number
  ysyfyjId: number
  checkcode: string
}

/**
 * The members picked from `Candidates` reach it unchanged through the rest spread in `screen`;
 * those declared here are used by `screen` itself.
 */
interface Source<Row> extends Pick<Candidates<Row, Query>, 'verb' | 'list' | 'look' | 'loadingFailed' | 'doubt'> {
  title: string
  conditions: readonly Condition<Query>[]
  /** What is asked for at first, beside what the advance says. */
  usual?: (balanceIncPay: number) => Partial<Query>
  /** Where the advance of a linked row is shown, and what is asked before that. */
  linkedTo: 'YsyfyjCancel' | 'YsyfyjEdit'
  question?: string
  /**
   * `agreed` is handed in at the moment of picking, and the implementations spread it into their
   * request.
   */
  link: (advance: Advance, row: Row, agreed: Agreed) => Promise<unknown>
}

/** What of other areas can be linked to an advance. */
const screen = <Row extends Linkable>(source: () => Source<Row>) =>
  pickerScreen<Row, Query>(() => {
    // The route and router are injected, so this callback has to run during a component's setup.
    const { query: told } = useRoute()
    const router = useRouter()
    const store = useYsyfyjStore()
    const { run } = useAction()
    // A source is a function for the same reason: one of them reads the route itself. Calling it
    // here also gives each screen a list of its own.
    const { title, conditions, usual, linkedTo, question, link, ...shown } = source()

    // Route queries are text. The ids have to be numbers, because `follow` compares them strictly.
    const companyId = Number(told.companyId)
    const advance = { companyId, ysyfyjId: Number(told.ysyfyjId), checkcode: String(told.ysyfyjCheckCode ?? '') }

    const { startDate, endDate } = last3MonthsRange()
    // The last three months are filled in when neither end is set. With one end set, the range
    // stays as it is, open on the other side.
    const { beginRq, endRq } = store.queryCancelParams
    // Ids that the route does not give are dropped, so they do not overwrite what the store
    // already holds.
    const known = Object.entries({ dmPartnerId: told.dmPartnerId, employeeId: told.employeeId }).filter(([, value]) => value)
    // Later arguments win: the date range, then the screen's usual values, then the ids from the
    // route. A `false` or `undefined` argument adds nothing. The store's object is changed in
    // place, so the values are still there after the screen is left.
    Object.assign(
      store.queryCancelParams,
      !beginRq && !endRq && { beginRq: startDate, endRq: endDate },
      usual?.(Number(told.balanceIncPay)),
      Object.fromEntries(known),
    )

    // Leads from a row that is already linked to the advance it belongs to, after the source's
    // question if it has one.
    const follow = ({ ysyfyjId, ysyfyjCancelId }: Row) =>
      run({
        ask: question,
        // A row that belongs to an advance carries its id. One that writes an advance off knows
        // just the id of the write-off, so the advance has to be asked for.
        work: async () => ysyfyjId || (await getYsyfyjByCancelId({ companyId, cancelId: ysyfyjCancelId })).data.ysyfyjId,
        failed: '操作失败',
        // The user comes from the page of this advance.
        leave: (ysyfyjId) => (ysyfyjId === advance.ysyfyjId ? router.back() : router.push(routeTo(linkedTo, { companyId, ysyfyjId }))),
      })

    const candidates: Candidates<Row, Query> = {
      ...shown,
      pageSize: 6,
      conditions,
      // Gives the text for a linked row and `false` for a free one; an id of 0 counts as not
      // linked.
      taken: ({ ysyfyjId, ysyfyjCancelId }) => Boolean(ysyfyjId || ysyfyjCancelId) && '查看关联的预收预付',
      follow,
      // The advance is the one read at setup; the row and the agreement come with each pick.
      pick: (row, agreed) => link(advance, row, agreed),
      done: '移入成功',
      picked: store.outdate,
    }
    return { title, candidates, store }
  })

/**
 * Shared by the two journal screens. A function, so that each gets its own list and neither sees
 * the other's rows.
 */
const entries = () => ({
  list: journalCandidates(),
  look: journalCandidateLook,
  conditions: candidateConditions<Query>('收支类型', pickedDirections, [keyword('balanceZy', '请输入摘要或关键字')]),
})

/** Money that the advance is made of. */
export const YsyfyjAddDetail = screen(() => {
  // Taken apart because this screen changes two of them: the look gets other card lines, and the
  // conditions gain a toggle.
  const { conditions, list, look } = entries()
  return {
    list,
    look: { ...look, fieldsConfig: candidateLines(wayOf) },
    conditions: [...conditions, toggle('ysyfBj', '是否挂账', '1', '')],
    title: '从日记账移入',
    verb: '移入',
    loadingFailed: '数据加载失败',
    // Starts with entries that went the same way as the advance. The number becomes text, as the
    // other filter keys are.
    usual: (balanceIncPay) => ({ balanceIncPay: String(balanceIncPay), ysyfBj: '1' }),
    linkedTo: 'YsyfyjEdit',
    question: '确定要前往查看关联的预收预付吗？',
    // Both records have a `checkcode`, so each is renamed to the name the request uses. Left as
    // they are, the two would clash.
    link: ({ checkcode: ysyfyjCheckCode, ...advance }, { balanceId, checkcode: balanceCheckCode }, agreed) =>
      addBalanceToYsyfyj({ ...advance, ysyfyjCheckCode, balanceId, balanceCheckCode, ...agreed }),
  }
})

/**
 * The one request behind the three kinds of write-off. `ywId` and `ywIdCheckCode` belong to the
 * record that writes off, `ysyfyjIdCheckCode` to the advance. 'OTHER' is excluded by type, since
 * it has no record to pick here.
 */
const writeOff = (
  ywType: Exclude<WrittenOffBy, 'OTHER'>,
  { checkcode, ...advance }: Advance,
  ywId: number,
  ywIdCheckCode: string,
  agreed: Agreed,
) => cancelYsyfyj({ ...advance, ywType, ysyfyjIdCheckCode: checkcode, ywId, ywIdCheckCode, ...agreed })

/** Money that was given back: it went the other way. */
export const YsyfyjAddCancelByBalance = screen(() => {
  const { side, word } = sideOf(useRoute().query.balanceIncPay)
  return {
    ...entries(),
    title: '选择日记账用于核销',
    // The sign is turned: for an advance with direction 1 the search starts with entries of
    // direction -1.
    usual: (balanceIncPay) => ({ balanceIncPay: String(-balanceIncPay), ysyfBj: '' }),
    // The direction filter can be changed by the user, so an entry of the advance's own direction
    // may still be picked. That one gives a text to doubt it by; the opposite direction gives
    // `undefined`.
    doubt: (entry) => (entry.balanceIncPay === side ? `所选日记账是一笔${wayOf(entry)}，将用于核销${word}` : undefined),
    linkedTo: 'YsyfyjCancel',
    question: '确定要跳转查看关联记录吗？',
    link: (advance, { balanceId, checkcode }, agreed) => writeOff('BALANCE', advance, balanceId, checkcode, agreed),
  }
})

/**
 * Shared by the claim and asset screens; the journal screens get their conditions from
 * `candidateConditions`.
 */
const period = days<Query>(['beginRq', 'endRq'], '查询日期')
/**
 * The two screens search different fields under the same prompt.
 */
const note = (key: 'baoxiaoSm' | 'keyWord') => keyword<Query>(key, '请输入说明或备注')

/**
 * Makes a new paged list on each call, and `reactive` lets a screen read its state without
 * `.value`.
 */
const claims = () =>
  reactive(
    pagedList(
      async (page: Page, { beginRq, endRq, baoxiaoTypeDmId, baoxiaoSm, dmPartnerId, employeeId }: Query) => {
        const company = useCompanyStore()
        // The store's query also holds fields for the other screens, so those meant for claims are
        // picked out one by one.
        const asked = { beginRq, endRq, baoxiaoTypeDmId, baoxiaoSm, dmPartnerId, employeeId }
        // The names are requested along with the page and awaited with it, so `claimRow` runs
        // after they have been loaded.
        const [answer] = await Promise.all([
          queryBaoxiaoFromCancel({ companyId: company.currentCompanyId, ...asked, ...page }),
          company.need('dmUsers', 'dmPartners', 'dmBaoxiaodanTypeNames'),
        ])
        return answer
      },
      (rows) => rows.map(claimRow),
    ),
  )

const claimLook: ListLook<ClaimRow, ClaimRow> = {
  titleField: 'dmBaoxiaodanTypeName',
  fieldsConfig: [
    { label: '报销金额', value: ({ baoxiaoJe }) => `${numberFormat(baoxiaoJe)}元`, valueClass: 'amount' },
    { label: '交易日期', value: 'baoxiaoRq' },
    { label: '报销事由', value: 'baoxiaoSm', show: ({ baoxiaoSm }) => baoxiaoSm },
  ],
  listColon: '：',
  detailTitle: ({ baoxiaoCode }) => `报销单(${baoxiaoCode})`,
  detailColon: '',
  detailFieldsConfig: [
    { label: '报销金额', value: ({ baoxiaoJe }) => `${numberFormat(baoxiaoJe)}元`, valueClass: 'amount' },
    { label: '交易日期', value: 'baoxiaoRq' },
    { label: '对方单位', value: 'dmPartnerName', notSure: true },
    { label: '报销单号', value: 'baoxiaoCode' },
    { label: '报销人', value: 'employeeName', notSure: true },
    { label: '报销事由', value: 'baoxiaoSm', notSure: true },
    { label: '登记人', value: 'createUserName' },
    { label: '登记日期', value: 'createTime' },
  ],
}

export const YsyfyjAddCancelByBaoxiao = screen(() => ({
  title: '选择报销记录用于核销',
  list: claims(),
  look: claimLook,
  conditions: [
    period,
    record('baoxiaoTypeDmId', '报销单类型', 'dmBaoxiaodanTypeNames'),
    note('baoxiaoSm'),
    record('dmPartnerId', '对方单位', 'dmPartners'),
    record('employeeId', '经办人', 'dmEmployees'),
  ],
  linkedTo: 'YsyfyjCancel',
  // The claim's `checkcode` is passed apart from the advance's, which is still inside `advance`.
  link: (advance, { baoxiaoId, checkcode }, agreed) => writeOff('BAOXIAO', advance, baoxiaoId, checkcode, agreed),
}))

/**
 * Asks for no more than the period and a keyword, so a caller need not have the whole write-off
 * query.
 */
export const assets = () =>
  reactive(
    pagedList(
      async (page: Page, { beginRq, endRq, keyWord }: Pick<Query, 'beginRq' | 'endRq' | 'keyWord'>) => {
        const company = useCompanyStore()
        // A partner or handler that the route put into the shared query is left out here, so it
        // does not narrow the assets.
        const asked = { companyId: company.currentCompanyId, beginRq, endRq, keyWord }
        // The users are awaited too, because each row's `updateUserName` is made from a user id.
        const [answer] = await Promise.all([queryAssetsFromExternal({ ...asked, ...page }), company.need('dmUsers')])
        return answer
      },
      (rows) => rows.map((asset) => ({ ...asset, updateUserName: slashName(asset.lastupdate_userId) })),
    ),
  )
/**
 * Derived from the list, so the look below is checked against the rows as mapped, `updateUserName`
 * included.
 */
type AssetRow = ReturnType<typeof assets>['data'][number]

export const assetLook: ListLook<AssetRow, AssetRow> = {
  titleField: 'assetsName',
  fieldsConfig: [
    { label: '购置金额', value: ({ assetsJe }) => `${numberFormat(assetsJe)}元`, valueClass: 'amount' },
    { label: '购置日期', value: 'assetsRq' },
    { label: '资产编号', value: 'assetsCode' },
    { label: '说明', value: 'assetsSm', show: ({ assetsSm }) => assetsSm },
    { label: '保管人', value: 'assetsKeeper', show: ({ assetsKeeper }) => assetsKeeper },
  ],
  listColon: '：',
  detailTitle: ({ assetsCode }) => `固定资产(${assetsCode})`,
  detailColon: '',
  detailFieldsConfig: [
    { label: '资产名称', value: 'assetsName' },
    { label: '购置金额', value: ({ assetsJe }) => `${numberFormat(assetsJe)}元`, valueClass: 'amount' },
    { label: '购置日期', value: 'assetsRq' },
    { label: '说明', value: 'assetsSm', notSure: true },
    { label: '更新人', value: 'updateUserName' },
    { label: '更新日期', value: 'lastupdateTime' },
  ],
}

/**
 * Without `usual` and `question`, as with claims: the first query has just the period and the
 * route's ids, and following a linked row passes no question to `run`.
 */
export const YsyfyjAddCancelByAssets = screen(() => ({
  title: '选择固定资产用于核销',
  list: assets(),
  look: assetLook,
  conditions: [period, note('keyWord')],
  linkedTo: 'YsyfyjCancel',
  link: (advance, { assetsId, checkcode }, agreed) => writeOff('ASSETS', advance, assetsId, checkcode, agreed),
}))
