/*
 * Walks the app as a member of each shared role and expects the walk to report nothing. Every test
 * founds its own busy company, signs in there and gives the walker its share of the first screens,
 * with the rest named apart.
 */
import { expect, test } from '@playwright/test'
import { sharedRoles } from '../server/db/seed/roles'
import { areas, type AreaName } from '../src/app/areas'
import { routeTable } from '../src/app/routeTable'
import { busyCompany } from './busyCompany'
import { signIn } from './people'
import { walk } from './walker'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

const firstScreens = (Object.keys(areas) as AreaName[]).map((name) => (name === 'index' ? '/dashboard' : routeTable[name].path))

for (const { roleId, roleName, codes } of sharedRoles) {
  // Who may do more has more to walk.
  const shares = Math.ceil(codes.length / 12)
  for (let share = 0; share < shares; share++)
    test(`nothing that is offered to a ${roleName} is refused (${share + 1}/${shares})`, async ({ page, request }) => {
      test.setTimeout(400_000)
      await signIn(page, await busyCompany(request, roleId))
      // Deals the screens out by position: 30 codes make 3 shares, and share 1 takes positions 1,
      // 4, 7 and so on, so no screen is walked twice or left out.
      const own = firstScreens.filter((_, at) => at % shares === share)
      const others = firstScreens.filter((screen) => !own.includes(screen))
      expect(await walk(page, own, others)).toEqual([])
    })
}
