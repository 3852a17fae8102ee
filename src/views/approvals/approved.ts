import { computed } from 'vue'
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
    const record = computed(() => {
      const { data } = store.detailData
      if (!data) return
      const { baoxiaoUserid, baoxiaoUserCheckcode, baoxiaoSpStatus } = data
      return { ...data, ywId: baoxiaoId, filerId: baoxiaoUserid, filerCheckcode: baoxiaoUserCheckcode, handed: baoxiaoSpStatus }
    })
    return {
      ...{ store, record, load: () => store.claimLoad(baoxiaoId) },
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
    const record = computed(() => {
      const { data } = store.detailData
      if (!data) return
      const { applyUserid, applyUserCheckcode, applySpStatus } = data
      return { ...data, ywId: applyId, filerId: applyUserid, filerCheckcode: applyUserCheckcode, handed: applySpStatus }
    })
    return {
      ...{ store, record, load: () => store.applicationLoad(applyId) },
      name: '申请单',
      replacesDecided: true,
      choosingTitle: '选择审批模板',
      closesEmptied: true,
    }
  },
}

/** The record that the screen is about, with its approval. */
export function useApproved() {
  const ywType: ApprovedType = 'applyId' in useRoute().query ? 'APPLY_M' : 'BAOXIAO'
  const { companyId } = useQueryIds('companyId')
  const { store, record, load, ...kind } = kinds[ywType]()
  // Nothing of what was looked at before is shown or acted on.
  store.outdate()
  const { state, retry } = useReading(load)
  const approval = computed(() => {
    const { data } = store.shenpiData
    return data?.record.shenpiId === record.value?.shenpiId ? data : undefined
  })
  return { ...kind, ywType, companyId, store, record, approval, state, retry, reload: load }
}

export type Approved = ReturnType<typeof useApproved>
