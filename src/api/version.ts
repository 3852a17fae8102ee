import { appConfig } from '@/app/config'
import { request, type Answer } from './request'

/** The newest version, as it is published outside the server. */
export const publishedVersion = (): Promise<Partial<Answer> & { version?: string }> =>
  request({ url: appConfig.appVersionCheckUrl, method: 'get' })
