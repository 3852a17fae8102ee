/** Only types: what the app sends to each path. */

type Modules = [
  typeof import('./advances'),
  typeof import('./applications'),
  typeof import('./approvals'),
  typeof import('./assets'),
  typeof import('./catalogue'),
  typeof import('./claims'),
  typeof import('./companies'),
  typeof import('./companyOrder'),
  typeof import('./dashboard'),
  typeof import('./debts'),
  typeof import('./departments'),
  typeof import('./files'),
  typeof import('./goods'),
  typeof import('./invoices'),
  typeof import('./journal'),
  typeof import('./masterData'),
  typeof import('./orders'),
  typeof import('./partners'),
  typeof import('./projects'),
  typeof import('./reconciliation'),
  typeof import('./reports'),
  typeof import('./salary'),
  typeof import('./session'),
  typeof import('./settings'),
  typeof import('./stock'),
  typeof import('./workLogs'),
]

/**
 * A union is taken apart here, one function at a time; what doesn't match becomes `never` and
 * drops out.
 */
type Sent<Function> = Function extends { readonly asks?: readonly [path: infer Path extends string, sent: infer Sent] }
  ? { [K in Path]: Sent }
  : never

/**
 * The condition always holds, but makes each module count by itself: `keyof` of the whole union
 * would give only the names that all modules share.
 */
type SentBy<Module> = Module extends unknown ? Sent<Module[keyof Module]> : never

/**
 * Turns a union into an intersection, since types inferred from parameters are intersected: `{ a:
 * 1 } | { b: 2 }` becomes `{ a: 1 } & { b: 2 }`.
 */
type Whole<Union> = (Union extends unknown ? (one: Union) => void : never) extends (all: infer All) => void ? All : never

export type Requests = Whole<SentBy<Modules[number]>>
