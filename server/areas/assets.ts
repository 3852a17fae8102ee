/*
 * Declares the endpoints for a company's fixed assets as one array of `post` calls. Each gives the
 * rules for its request body and a handler that passes the member and the checked values to a
 * function of the books, where the actual work is done. The endpoints that write, and the two that
 * propose a code, ask for `rights`; the reading ones name none.
 */
import { right } from '@/utils/rightNames'
import { nextAssetCode } from '../books/assets/numbers'
import { changeAsset, createAssets, lendAsset, removeAsset, takeAssetBack } from '../books/assets/records'
import { assetFilterFields, assetLogPage, assetDetail, assetPage, assetsToLink } from '../books/assets/rows'
import { readDocument } from '../books/config/documents'
import { post } from '../http/endpoint'
import { amount, day, id, optionalDay, page, pictures, reference, requiredText, safeText, whole } from '../http/fields'

const assetsId = id('固定资产')

/**
 * Create and update both spread these rules, so an update has to send the required ones again. The
 * check on `leftRate` looks at the absolute value: 99.5 and -99.5 get through it, 100 and -100 do
 * not. Pictures that come out as null or undefined are turned into an empty string.
 */
const fields = {
  assetsName: requiredText('资产名称'),
  assetsJe: amount('购置金额'),
  assetsRq: day('购置日期'),
  useYears: whole('使用年限', { max: 1000 }),
  leftRate: amount('残值率', 4).refine((rate) => Math.abs(Number(rate)) < 100, '残值率不正确'),
  assetsCode: requiredText('资产编码'),
  assetsSm: safeText('资产说明'),
  assetsPics: pictures.transform((value) => value ?? ''),
}

const rights = [right.assets] as const
/**
 * A request that names no step counts on by 1.
 */
const step = whole('步长', { min: 1, max: 1000, fallback: 1 })

export const assets = [
  post('/api/assets/get-config', { unread: ['configCode'] }, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_assets_jsons'),
  })),

  post('/api/assets/query', { transaction: false, body: { ...assetFilterFields, ...page } }, (member) =>
    assetPage(member, member.body, member.body),
  ),
  post(
    '/api/assets/query-from-external',
    { transaction: false, unread: ['dmPartnerId'], body: { ...assetFilterFields, ...page } },
    (member) => assetsToLink(member, member.body, member.body),
  ),
  post('/api/assets/get-by-id', { body: { assetsId } }, (member) => assetDetail(member, member.body.assetsId)),
  post('/api/assets/log-query', { transaction: false, body: { assetsId, ...page } }, (member) =>
    assetLogPage(member, member.body.assetsId, member.body),
  ),

  post('/api/assets/get-max-code', { rights, body: { step } }, (member) => nextAssetCode(member, 'highest', member.body.step)),
  post('/api/assets/get-last-code', { rights, body: { step } }, (member) => nextAssetCode(member, 'newest', member.body.step)),

  post('/api/assets/create', { rights, body: { ...fields, batchMakeCount: whole('复制个数', { max: 1000, fallback: 0 }) } }, (member) => {
    // The number of copies is no property of the asset, so it is split off and handed over as an
    // argument of its own.
    const { batchMakeCount, ...asset } = member.body
    return createAssets(member, asset, batchMakeCount)
  }),
  post(
    '/api/assets/update',
    { rights, body: { ...fields, assetsId, bfRq: optionalDay('报废日期'), bfSm: safeText('报废说明') } },
    (member) => {
      // A missing scrap date becomes null here, so `changeAsset` gets `bfRq` as an explicit value
      // with each update instead of an undefined one.
      const { assetsId, bfRq = null, ...asset } = member.body
      return changeAsset(member, assetsId, { ...asset, bfRq })
    },
  ),
  post('/api/assets/remove', { rights, body: { assetsId } }, (member) => removeAsset(member, member.body.assetsId)),

  post(
    '/api/assets/log-borrow',
    {
      rights,
      body: {
        assetsId,
        employeeId: reference('领用人'),
        employeeName: requiredText('领用人'),
        beginRq: day('领用日期'),
        logSm: safeText('说明'),
      },
    },
    (member) => {
      const { assetsId, ...lending } = member.body
      return lendAsset(member, assetsId, lending)
    },
  ),
  post('/api/assets/log-return', { rights, body: { assetsId, endRq: day('归还日期'), logSm: safeText('说明') } }, (member) => {
    const { assetsId, ...taken } = member.body
    return takeAssetBack(member, assetsId, taken)
  }),
]
