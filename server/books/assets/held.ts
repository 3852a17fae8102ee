import { assets } from '../../db/assets'
import { readConfig } from '../config/documents'
import { dataScope } from '../records/dataScope'

/** Who may read and change assets. Who works on everybody's records has no say here unless he is an administrator. */
export const assetScope = dataScope(assets, {
  id: assets.assetsId,
  label: '固定资产',
  switches: ({ tx, company }) => readConfig(tx, company.companyId, 'ccc_assets_jsons'),
  allDataMayChange: false,
})
