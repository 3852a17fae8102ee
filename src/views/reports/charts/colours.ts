import { useCompanyStore } from '@/store/masterData/company'

const lightness = [46, 34, 62]

/** Colours side by side on the list lie far apart on the wheel. */
const colourAt = (place: number) => `hsl(${Math.round((place * 137.5 + 212) % 360)}, 62%, ${lightness[Math.floor(place / 9) % 3]}%)`

/** A subject has one colour on all charts: by its place among the company's subjects, those at the top first. */
export function subjectColours() {
  const ofKind: Record<string, number> = {}
  const subjects = [...useCompanyStore().dmBalanceAllKm.values()]
  const topFirst = [false, true].flatMap((isBelow) => subjects.filter(({ parentDmBalanceKmId }) => (parentDmBalanceKmId !== 0) === isBelow))
  const colours = new Map(
    topFirst.map(({ dmBalanceKmId, kmLb }) => {
      ofKind[kmLb] = (ofKind[kmLb] ?? -1) + 1
      return [dmBalanceKmId, colourAt(ofKind[kmLb])]
    }),
  )
  return (dmBalanceKmId: number) => colours.get(dmBalanceKmId) ?? '#8f959e'
}
