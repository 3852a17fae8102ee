import { computed, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import type { ApprovedType } from '@/api/approvals'
import { useQueryIds } from '@/app/queryIds'
import { useApplyStore } from '@/store/applications/apply'
import { useBaoxiaoShenpiStore } from '@/store/claims/baoxiaoShenpi'
import { useReading } from '@/store/kit/reading'

/** What differs between the kinds of record that can be approved. */
const kinds = {
  BAOXIAO: () => {
    const store = useBaoxiaoShenpiStore()
    const { baoxiaoId } = useQueryIds('baoxiaoId')
    return {
      store,
      async read() {
        const claim = await store.claimLoad(baoxiaoId)
        if (!claim) return
        const { baoxiaoUserid, baoxiaoUserCheckcode } = claim
        return { ...claim, ywId: baoxiaoId, filerId: baoxiaoUserid, filerCheckcode: baoxiaoUserCheckcode }
      },
      name: '报销单',
      /** Somebody else can be asked in place of an approver who has decided. */
      replacesDecided: false,
      choosingTitle: '查看审批模板',
      /** The sheet of templates closes once there are none left. */
      closesEmptied: false,
    }
  },
  APPLY_M: () => {
    const store = useApplyStore()
    const { applyId } = useQueryIds('applyId')
    return {
      store,
      async read() {
        const application = await store.applicationLoad(applyId)
        if (!application) return
        const { applyUserid, applyUserCheckcode } = application
        return { ...application, ywId: applyId, filerId: applyUserid, filerCheckcode: applyUserCheckcode }
      },
      name: '申请单',
      replacesDecided: true,
      choosingTitle: '选择审批模板',
      closesEmptied: true,
    }
  },
}

/** The record that the screen is about, with its approval: both are there at once, and change at once. */
export function useApproved() {
  const ywType: ApprovedType = 'applyId' in useRoute().query ? 'APPLY_M' : 'BAOXIAO'
  const { companyId } = useQueryIds('companyId')
  const { store, read, ...kind } = kinds[ywType]()
  const held = shallowRef<{ record: Awaited<ReturnType<typeof read>>; approval: typeof store.shenpiData.data }>()

  async function load() {
    const record = await read()
    held.value = { record, approval: store.shenpiData.data }
  }
  // Nothing of what was looked at before is shown or acted on.
  store.outdate()
  const { state, retry } = useReading(load)

  return {
    ...kind,
    ywType,
    companyId,
    store,
    state,
    retry,
    reload: load,
    record: computed(() => held.value?.record),
    approval: computed(() => held.value?.approval),
  }
}

export type Approved = ReturnType<typeof useApproved>
