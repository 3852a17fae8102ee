import { appConfig } from '@/app/config'
import { defineApi, post } from './kit'

export interface CompanyFields {
  companyId: number
  companyName?: string
  companyAlias?: string
  companyDomain?: string
}

export interface CompanyConfig {
  companyId: number
  configCode: string
  configName: string
  /** The document as JSON text. */
  configValue: string
}

export const { createCompany, updateCompany, getCompanyConfigById, updateCompanyConfig } = defineApi({
  CreateCompany: post<[companyName: string, companyDomain: string, fromApp?: string, requestKey?: string], { companyId: number }>(
    '/api/company/create',
    (companyName, companyDomain, fromApp = appConfig.appId, requestKey) => ({ companyName, companyDomain, fromApp, requestKey }),
  ),
  UpdateCompany: post<CompanyFields>('/api/company/update', { catch: true }),
  GetCompanyConfigById: post<{ companyId: number; configCode: string }, CompanyConfig>('/api/company/get-company-config'),
  UpdateCompanyConfig: post<CompanyConfig>('/api/company/set-company-config'),
})
