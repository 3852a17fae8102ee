import { computed, type Ref } from 'vue'
import { useCompanyStore } from '@/store/masterData/company'

/**
 * The currency in the form of a stored record. Once another one is chosen, what is typed can't be added to what the record
 * holds until it is saved.
 */
export function useCurrency(
  record: Readonly<Ref<{ dmMoneyRateId: number; notdbMoneyJldw: string } | undefined>>,
  model: { dmMoneyRateId: string },
) {
  const company = useCompanyStore()
  const isOther = computed(() => record.value !== undefined && record.value.dmMoneyRateId !== Number(model.dmMoneyRateId))
  const chosen = computed(() => company.dmMoneyRates.get(Number(model.dmMoneyRateId))?._label ?? '')
  return { isOther, unit: computed(() => (record.value && !isOther.value ? record.value.notdbMoneyJldw : chosen.value)) }
}
