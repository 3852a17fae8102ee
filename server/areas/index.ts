import type { Endpoint } from '../http/endpoint'

const areas = import.meta.glob<Record<string, Endpoint[]>>(['./*.ts', './*/index.ts', '!./index.ts', '!./*.test.ts'], { eager: true })

/** Every area's endpoints: what an area exports from its file is served. */
export const endpoints = Object.values(areas).flatMap((area) => Object.values(area).flat())
