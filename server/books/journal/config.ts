/*
 * Reads the company's journal settings, which are kept under one fixed code.
 */
import type { Member } from '../../http/access'
import { readConfig } from '../config/documents'

export const readJournalConfig = ({ tx, company }: Pick<Member, 'tx' | 'company'>) =>
  readConfig(tx, company.companyId, 'companyConfig_code_accountBalance_jsons')
