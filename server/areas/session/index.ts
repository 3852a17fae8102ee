/*
 * Joins the endpoints for signing in, account and companies.
 */
import { ownCompanyEndpoints } from './ownCompanies'
import { ownUserEndpoints } from './ownUser'
import { signInEndpoints } from './signIn'

export const session = [...signInEndpoints, ...ownUserEndpoints, ...ownCompanyEndpoints]
