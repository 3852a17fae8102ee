import { defineStore } from 'pinia'
import type { DmCommon, DmType } from '@/api/masterData'
import { getDmCommonsListById, getDmCommonsListByType } from '@/api/settings'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { companyId } from '../session/user'

export type CodeItem = DmCommon & { _search: string }

async function itemsOf(dmType: DmType): Promise<CodeItem[]> {
  const { data } = await getDmCommonsListByType({ companyId: companyId(), dmType })
  return Object.values(data?.dmTypeData ?? {}).map((item) => ({
    ...item,
    _search: [item.dmName, item.dmBzu, item.firstSpell].join(','),
  }))
}

/** The code list that is being maintained, and the item of it that is open. */
export const useSettingStore = defineStore('setting', {
  state: () => ({
    dmCommonData: [] as CodeItem[],
    detailData: currentRecord(async (dmId: number) => (await getDmCommonsListById({ companyId: companyId(), dmId })).data),
  }),
  actions: {
    /** While a list is read again its items stay; those of another one go at once. */
    async dmCommonListLoad(dmType: DmType) {
      if (this.dmCommonData.length && !isHeld(this.dmCommonData, dmType)) this.dmCommonData = []
      return loadList(this, 'dmCommonData', () => itemsOf(dmType), dmType)
    },
    detailDataLoad(dmId: number) {
      return this.detailData.open(dmId)
    },
  },
})
