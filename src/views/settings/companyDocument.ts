import { getCompanyConfigById } from '@/api/companies'
import { useUserStore } from '@/store/user'

/** A configuration document of the company. One that was never saved, or can't be read, is empty. */
export async function companyDocument<Document extends object>(configCode: string): Promise<Partial<Document>> {
  const { data } = await getCompanyConfigById({ companyId: useUserStore().currentCompanyId, configCode })
  try {
    return { ...JSON.parse(data.configValue) }
  } catch {
    return {}
  }
}
