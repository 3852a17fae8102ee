/*
 * Asks the server which subjects a total or the profit leaves out, and looks them up in the
 * company store.
 */
import { getReportBalanceDetailReportConfig, type ExcludedFrom } from '@/api/reports'
import { useCompanyStore } from '@/store/masterData/company'
import { useReportBalanceStore } from '@/store/reports'
import { useUserStore } from '@/store/session/user'

/** The subjects that don't count in the totals, or in the profit. */
export async function leftOutSubjects(detailType: ExcludedFrom) {
  const company = useCompanyStore()
  const store = useReportBalanceStore()
  // `configId` is read from the store just below, so the configuration has to be there first.
  await store.needConfig()
  const { data } = await getReportBalanceDetailReportConfig({
    companyId: useUserStore().getCurrentCompanyId(),
    configId: store.conf.configId ?? '',
    detailType,
  })
  await company.need('dmBalanceKm')
  // The subjects must be loaded before this lookup. Ids that the map lacks vanish, since flatMap
  // flattens an empty array to nothing.
  return Object.values(data.dmBalanceKmIdDetailMap).flatMap(({ dmBalanceKmId }) => company.dmBalanceAllKm.get(dmBalanceKmId) ?? [])
}
