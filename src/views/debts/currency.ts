import { computed, type Ref } from 'vue'
import { question, type Hurdle } from '@/components/forms/questions'
import { useCompanyStore } from '@/store/masterData/company'
import { numberFormat } from '@/utils/formatUtil'

/**
 * The currency in the form of a stored record. Once another one is chosen, what is typed can't be added to what the record
 * holds until it is saved.
 */
export function useCurrency(
  record: Readonly<Ref<{ dmMoneyRateId: number; notdbMoneyJldw: string; subendJeTotal: number } | undefined>>,
  model: { dmMoneyRateId: string },
) {
  const company = useCompanyStore()
  const isOther = computed(() => record.value !== undefined && record.value.dmMoneyRateId !== Number(model.dmMoneyRateId))
  const chosen = computed(() => company.dmMoneyRates.get(Number(model.dmMoneyRateId))?._label ?? '')
  return {
    isOther,
    unit: computed(() => (record.value && !isOther.value ? record.value.notdbMoneyJldw : chosen.value)),

    /** What was let off keeps its figure. */
    letOffQuestion(): Hurdle {
      const { subendJeTotal: letOff = 0, notdbMoneyJldw } = record.value ?? {}
      if (!isOther.value || !letOff) return false
      return question(`抹零扣费${numberFormat(letOff)}${notdbMoneyJldw}将按${numberFormat(letOff)}${chosen.value}计算，确定保存吗？`)
    },
  }
}
