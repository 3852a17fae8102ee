/*
 * Turns a stored asset into the model that its form edits, and builds the form rows that offer
 * usual values. A new asset starts from blankAsset(), an existing one from modelOf(), which fills
 * the same blank. usualRow() takes its numbers, unit and title from usualValues by the field's
 * name.
 */
import type { AssetsRow } from '@/store/assets'
import { notScrapped } from '@/api/assets'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import type { FormRow, RowPick } from '@/components/forms/formTable'
import { dateFormat } from '@/utils/formatUtil'
import { readPics } from '@/utils/picsPreview'

/** An asset as it is filled in: amounts and numbers as typed. */
export const blankAsset = () => ({
  assetsName: '',
  assetsJe: '',
  assetsRq: '',
  useYears: '',
  leftRate: '',
  assetsCode: '',
  assetsSm: '',
  bfRq: '',
  bfSm: '',
  lastupdateTime: '',
  pics: [] as AttachmentItem[],
})
export type AssetModel = ReturnType<typeof blankAsset>

/**
 * The order matters: the scrapping date and the pictures overwrite what filled() has put there.
 * The notScrapped marker becomes an empty date, so it never shows up as a real one.
 */
export const modelOf = (asset: AssetsRow): AssetModel => ({
  ...filled(blankAsset(), asset),
  bfRq: asset.bfRq === notScrapped ? '' : dateFormat(asset.bfRq),
  pics: readPics(asset.assetsPics, asset.companyId),
})

/** Two of the usual values beside the row, all of them behind its arrow. */
interface Usual {
  values: readonly number[]
  unit: string
  title: string
}
/**
 * `satisfies` keeps the exact keys, from which UsualName is derived, and still checks them against
 * the model's fields.
 */
export const usualValues = {
  useYears: { values: [3, 5, 10, 15], unit: '年', title: '选择使用年限' },
  leftRate: { values: [0.05, 0.1, 0.15, 0.2], unit: '', title: '选择残值率' },
} satisfies Partial<Record<keyof AssetModel, Usual>>
export type UsualName = keyof typeof usualValues

/**
 * The first two values become buttons and the arrow calls `choose` for the whole set. For useYears
 * the buttons read 3年 and 5年 but enter '3' and '5', as the unit is for display only and the model
 * holds strings.
 */
export function usualRow(name: UsualName, label: string, choose: (name: UsualName) => void) {
  const { values, unit, title }: Usual = usualValues[name]
  return {
    name,
    label,
    type: 'number',
    placeholder: `请输入${label}`,
    picks: values.slice(0, 2).map((value): RowPick => ({ text: `${value}${unit}`, value: () => String(value) })),
    icons: [{ icon: 'arrow-down', label: title, act: () => choose(name) }],
  } satisfies FormRow<AssetModel>
}
