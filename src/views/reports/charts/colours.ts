import { useCompanyStore } from '@/store/masterData/company'

const lightness = [46, 34, 62]

/** Colours side by side on the list lie far apart on the wheel. */
const colourAt = (place: number) => `hsl(${Math.round((place * 137.5 + 212) % 360)}, 58%, ${lightness[Math.floor(place / 13) % 3]}%)`

/** A subject has one colour on all charts: by its place among the company's subjects, those at the top first. */
export function subjectColours() {
  const subjects = [...useCompanyStore().dmBalanceAllKm.values()]
  const topFirst = [false, true].flatMap((isBelow) => subjects.filter(({ parentDmBalanceKmId }) => (parentDmBalanceKmId !== 0) === isBelow))
  const places = new Map(topFirst.map(({ dmBalanceKmId }, place) => [dmBalanceKmId, place]))
  return (dmBalanceKmId: number) => {
    const place = places.get(dmBalanceKmId)
    return place === undefined ? '#8f959e' : colourAt(place)
  }
}
