import type { CompanyConfig } from './kit'
import { asJson, configDocument, defineApi, post, type InCompany, type Page, type PagedResult, type Typed } from './kit'

/**
 * A company keeps up to ten goods menus, each a small stock ledger with items, categories, rights and settings of its own.
 * Every request says which one it is about.
 */
export interface GoodsMenu {
  title: string
  /** 1: in use. */
  is_avalible: number
}

export interface InMenu extends InCompany {
  goodsMenu: number
}

type Flag = 0 | 1
type Places = '0' | '1' | '2' | '3' | '4'

/** What a menu is set to: its section of the company's document. */
export interface GoodsSection extends GoodsMenu {
  /** The units offered, separated by ",". */
  jldw: string
  /** At which price the stock of an item counts: bought or sold. */
  je_col_dj: 'cgdj' | 'xsdj'
  dj_point_len: Places
  sl_point_len: Places
  /** 1: items have categories. */
  goods_type_valid: Flag
  goods_list_def_count: string
  inout_list_def_count: string
  /** A row for each document, or for each of its lines. */
  inout_list_style: 'main' | 'detail'
  /** For how many days a document can be changed. */
  update_def_days: string
  /** Two digits: whether the money is entered next after a stock-in, and after a requisition. */
  notice_inc_pay: '00' | '10' | '01' | '11'
  /** "1": a line that comes in may rename its item, or make a new one. */
  create_or_update_goods_when_in: '0' | '1'
  /** A digit for each of partner, project, department and handler: whether lists of documents show it. */
  dmcols: string
  /** The usual fields of an item's last requisition, and its date. */
  goods_lastout_dmcols: string
  edit_self: Flag
  query_self: Flag
}

/** What a menu is set to until the company says otherwise. */
export const goodsSectionDefaults: GoodsSection = {
  create_or_update_goods_when_in: '0',
  dj_point_len: '2',
  edit_self: 0,
  query_self: 0,
  dmcols: '0011',
  goods_lastout_dmcols: '00000',
  goods_list_def_count: '30',
  goods_type_valid: 0,
  inout_list_def_count: '30',
  inout_list_style: 'main',
  is_avalible: 0,
  je_col_dj: 'cgdj',
  jldw: '个,件,套,盒,台,瓶,斤,千克,米,升',
  notice_inc_pay: '00',
  sl_point_len: '2',
  title: '',
  update_def_days: '10',
}

/** A section as the company saved it, with the usual settings where it has none. */
export const filledSection = (stored: object = {}): GoodsSection => ({
  ...goodsSectionDefaults,
  ...Object.fromEntries(Object.entries(stored).filter(([, value]) => value != null && value !== '')),
})

export interface GoodsItem {
  goodsId: number
  companyId: number
  goodsMenu: number
  goodsName: string
  /** Its category and the one above that, 0 for none. */
  goodsType: number
  parentGoodsType: number
  goodsSpec: string | null
  goodsCgdj: number | null
  goodsXsdj: number | null
  goodsJldw: string
  /** What its records leave in stock: it may be less than nothing. */
  goodsSlye: number
  /** From this balance down it is running out; null counts as 0. */
  goodsSlyeAlert: number | null
  goodsBzu: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  goodsPics: string
  orderby: number
  isAvalible: Flag
  firstSpell: string
  /** Who had it last. */
  lastOutDmPartnerId: number | null
  lastOutDmProjectId: number | null
  lastOutDmDeptId: number | null
  lastOutEmployeeId: number | null
  lastOutRq: string | null
  isMultiProject: boolean
  createUserid: number
  createTime: string
  /** Lists name it so. */
  lastupdateUserId: number
  /** A single item does. */
  lastupdate_userId: number
  lastupdate_time: string
}

/** 1: something comes in. -1: something is handed out. */
export type InOrOut = 1 | -1

interface Delivery {
  sendgoodsStatus: number | null
  /** Whether the note for a delivery shows nothing, amounts alone, or all. */
  sendgoodsIsShowJe: '0' | '1' | '2'
  sendgoodsLinkmanId: number | null
  sendgoodsLinkmanName: string
  sendgoodsLinkmanTel: string
  sendgoodsLinkmanAddress: string
}

/** What came in or went out in one go. */
export interface GoodsInoutMain extends Delivery {
  mainId: number
  companyId: number
  goodsMenu: number
  mainCode: string
  inOrOut: InOrOut
  inoutRq: string
  inoutZy: string | null
  /** What its lines add up to, before a discount. */
  mainSl: number
  mainJe: number
  mainYhje: number | null
  mainYsje: number | null
  dmPartnerId: number
  dmProjectId: number
  dmDeptId: number
  employeeId: number
  employeeName: string
  dmMoneyRateId: number
  mainPics: string
  nodbInOrOutTitle: '入库' | '领用'
  /** Its items with their quantities. */
  detailMsg: string
  isAvalible: Flag
  createUserid: number
  createTime: string
  /** In lists, of a single document, and of the lines for reports. */
  lastupdateUserId: number
  lastupdateUserid: number
  lastupdate_userId: number
  lastupdate_time: string
  lastupdateTime: string
}

export interface GoodsInoutLine {
  inoutId: number
  mainId: number
  goodsId: number
  /** As the item was called when the line was written. */
  goodsName: string
  goodsSpec: string
  goodsType: number
  goodsJldw: string
  goodsCgdj: number
  goodsXsdj: number
  /** What was in stock then. */
  goodsSlye: number
  inoutSl: number
  goodsJe: number
  inoutZy: string
  inoutSljf: number
  inoutSldf: number
  goods4show: GoodsItem
  goodsType4show: { goodsType: number; goodsTypeName: string; parentGoodsType: number } | null
}

/** A line with its document, for reports and for the tabs of projects and departments. */
export interface GoodsFlowRow extends GoodsInoutMain, Omit<GoodsInoutLine, 'inoutZy' | 'mainId'> {
  goodsInOutMain: GoodsInoutMain
}

/** A document as a project or department lists it. */
export interface OwnedGoodsInout extends GoodsInoutMain, Record<'dmPartnerName' | 'dmProjectName' | 'dmDeptName', string> {
  /** Holds what `mainPics` does. */
  goodsPics: string
}

export interface GoodsReportMonth {
  reportId: number
  /** 1: something has changed since it was built. */
  isneedRebuild: Flag
}

interface Moved {
  goodsId: number
  isAvalible: Flag
  rkSl: number
  ckSl: number
  rkJe: number
  ckJe: number
}

type ReportedItem = Pick<GoodsItem, 'goodsId' | 'goodsName' | 'firstSpell' | 'goodsType'>

/** `qcJe` and `qmJe` are quantities: at the beginning and the end of the month. */
export interface GoodsReportDetail {
  dataList: (Moved & { qcJe: number; qmJe: number })[]
  goodsMap: Record<string, ReportedItem>
  goodsTypeMap: Record<string, { goodsType: number; goodsTypeName: string; parentGoodsType: number }>
}

export interface GoodsReportStat {
  dataList: (Moved & { qcSl: number; qmSl: number })[]
  /** Empty when categories are compared: `goodsId` is the category's then. */
  goodsMap: Record<string, ReportedItem>
  goodsTypeNameMap: Record<string, string>
}

export interface GoodsReportCompareRow {
  reportMonth: string
  rkJe: number
  ckJe: number
}

type GoodsQuery = InMenu &
  Page & {
    isAvailable?: Typed
    keyWord?: string
    /** "1" above 0, "0" not above 0, "-1" running out. */
    quantity?: string
    typeId?: Typed
  }

type GoodsFields = InMenu & {
  goodsName: string
  goodsSpec: string | null
  goodsCgdj: Typed | null
  goodsXsdj: Typed | null
  goodsSlyeAlert: Typed | null
  goodsBzu: string
  goodsJldw?: string
  goodsType?: Typed
  goodsPics: string
}

export type GoodsInoutQuery = InMenu &
  Page &
  Partial<Record<'beginRq' | 'endRq' | 'inoutZy' | 'mainCode', string>> &
  Partial<Record<'inOrOut' | 'typeId' | 'goodsId4query' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId', Typed>> & {
    /** Who wrote it. */
    userId?: Typed
    isAvailable?: Typed
    inoutListStyle?: 'main' | 'detail' | ''
    /** Which of its days the range is about: the day itself, "1" when it was entered, "2" when it was changed. */
    isInoutRq1CreateRq2?: '' | '1' | '2'
  }

export type GoodsInoutLineFields = {
  /** None: a new item whose name was typed. */
  goodsId?: Typed
  /** Of a stored line. */
  inoutId?: Typed
  goodsName: string
  goodsSpec: string | null
  goodsType?: Typed
  goodsCgdj: Typed | null
  goodsXsdj: Typed | null
  goodsSlye: number | null
  inoutSl: number
  goodsJe: string
  inoutZy: string
  /** 0: the item as it is, 1: a new item, 2: the item is changed to what the line says. */
  createOrUpdateGoodsWhenIn?: 0 | 1 | 2
  goodsJldw?: string
}

export type GoodsInoutFields = InMenu & {
  /** JSON text: how much was there of each item when the user was asked about it. Refused with 412 where that has changed. */
  counted?: string
} & Partial<Record<'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId' | 'dmMoneyRateId' | 'sendgoodsLinkmanId', Typed>> & {
    inOrOut: InOrOut
    inoutRq: string
    inoutZy: string | null
    mainYhje: Typed | null
    mainYsje: Typed | null
    employeeName?: string
    sendgoodsStatus: Typed
    sendgoodsIsShowJe?: string
    sendgoodsLinkmanName?: string
    sendgoodsLinkmanTel: string
    sendgoodsLinkmanAddress: string
    mainPics: string
    detailList: GoodsInoutLineFields[]
  }

type OneItem = InMenu & { goodsId: Typed }
type OneInout = InMenu & { mainId: Typed }

/** Months are "YYYY-MM". */
type Months = InMenu & { beginYyyyMm: string; endYyyyMm: string }
type Month = InMenu & { yyyyMM: string }
/** "0" or none: by item; "2": by its category; "1": by the one above that. */
type ReportOf = { statLevel?: string; goodsType?: Typed }

const document = configDocument('ccc_goods_menu_jsons')
const inCompany = (companyId: number) => ({ companyId })

export const {
  getGoodsConfig,
  goodsConfigGet,
  goodsConfigSet,
  getGoodsMenu,
  createGoodsTypeList,
  queryGoods,
  createGoods,
  getGoodsById,
  updateGoods,
  removeGoods,
  getMaxGoodsCode,
  addGoodsJldw,
  queryGoodsInout,
  createGoodsInout,
  updateGoodsInout,
  removeGoodsInout,
  getGoodsInoutById,
  getMaxGoodsInoutCode,
  queryGoodsInoutFromExternal,
  getGoodsReport,
  getGoodsReportByPreMonth,
  createGoodsReport,
  getGoodsReportDetail,
  getGoodsReportStat,
  getGoodsReportCompare,
} = defineApi({
  getGoodsConfig: post<[companyId: number], { companyConfig: CompanyConfig }>()('/api/goods/get-config', inCompany),
  goodsConfigGet: document.get,
  /** Menus and keys that aren't sent stay as they are: a screen sends what its user has changed, `{ menu_3: { title } }`. */
  goodsConfigSet: document.set,
  getGoodsMenu: post<[companyId: number], Record<string, GoodsMenu> | undefined>()('/api/goods/get-goods-menu', inCompany),
  createGoodsTypeList: post<InMenu & { typeName: string; parentTypeId?: Typed }, undefined>()('/api/goods/goods-type-create'),

  queryGoods: post<GoodsQuery, PagedResult<GoodsItem>>()('/api/goods/query'),
  createGoods: post<GoodsFields & { requestKey?: string }, { goodsId: number }>()('/api/goods/create'),
  getGoodsById: post<OneItem, GoodsItem>()('/api/goods/get-by-id'),
  updateGoods: post<GoodsFields & OneItem & { goodsSlye: string; orderBy: Typed | null; isAvailable: Flag }, undefined>()(
    '/api/goods/update',
  ),
  removeGoods: post<OneItem, undefined>()('/api/goods/remove'),
  getMaxGoodsCode: post<InMenu & { step: number }, number>()('/api/goods/get-max-code'),
  addGoodsJldw: post<InMenu & { goodsJldw: string }, undefined>()('/api/goods/add-jldw'),

  queryGoodsInout: post<GoodsInoutQuery, PagedResult<GoodsInoutMain>>()('/api/goods-inout/query'),
  createGoodsInout: post<GoodsInoutFields & { requestKey?: string }, { inoutMain: GoodsInoutMain }>()('/api/goods-inout/create', asJson),
  updateGoodsInout: post<GoodsInoutFields & OneInout, undefined>()('/api/goods-inout/update', asJson),
  removeGoodsInout: post<OneInout, undefined>()('/api/goods-inout/remove'),
  getGoodsInoutById: post<OneInout, { inoutMain: GoodsInoutMain; inoutList: GoodsInoutLine[] }>()('/api/goods-inout/get-all-by-id'),
  getMaxGoodsInoutCode: post<InMenu & { inOrOut: InOrOut; step: number }, string>()('/api/goods-inout/get-max-main-code'),
  queryGoodsInoutFromExternal: post<GoodsInoutQuery, PagedResult<GoodsFlowRow>>()('/api/goods-inout/query-from-external'),

  /** Every month of the range; null where no report was built. */
  getGoodsReport: post<Months, Record<string, GoodsReportMonth | null>>()('/api/goods-report/report-month-list'),
  getGoodsReportByPreMonth: post<Month, GoodsReportMonth | null>()('/api/goods-report/report-month-prev-get'),
  createGoodsReport: post<Month & { reportId: Typed }, undefined>()('/api/goods-report/report-month-build'),
  getGoodsReportDetail: post<Month & { goodsType: Typed; reportId?: Typed }, GoodsReportDetail>()(
    '/api/goods-report/report-month-detail-get',
  ),
  getGoodsReportStat: post<Months & ReportOf, GoodsReportStat>()('/api/goods-report/report-month-detail-stat'),
  getGoodsReportCompare: post<
    Months & ReportOf & { goodsIds: Typed; dmPartnerIds?: Typed; dmProjectIds?: Typed },
    GoodsReportCompareRow[]
  >()('/api/goods-report/report-month-detail-compare'),

  // Not asked for today.
  getGoodsConfigByMenu: post()('/api/goods/get-config-by-menu'),
  getGoodsTypeById: post()('/api/goods/goods-type-get-by-id'),
  updateGoodsTypeList: post()('/api/goods/goods-type-update'),
  removeGoodsTypeList: post()('/api/goods/goods-type-remove'),
  sortGoodsTypeList: post()('/api/goods/goods-type-top-order'),
  refreshGoods: post()('/api/goods/refresh-sl-ye'),
  checkGoodsInoutHasYsyfyj: post()('/api/goods-inout/ysyfyj-has-check'),
})
