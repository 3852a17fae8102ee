/*
 * Joins both screen tables; a session screen wins over an area's namesake.
 */
import { sessionScreens } from '@/views/session/routes'
import { areaScreens } from './areaScreens'
import type { Screens } from './areaTable'

export const screens: Screens = { ...areaScreens, ...sessionScreens }
