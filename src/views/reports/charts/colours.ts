import { useCompanyStore } from '@/store/masterData/company'

/** Hue, saturation and lightness. Neighbours on the company's list are easily told apart. */
const palette = [
  [212, 72, 46],
  [28, 88, 50],
  [150, 80, 34],
  [0, 60, 52],
  [262, 48, 56],
  [45, 88, 46],
  [186, 72, 38],
  [326, 60, 56],
  [26, 48, 32],
  [88, 48, 42],
  [232, 55, 28],
  [12, 75, 70],
  [220, 10, 48],
  [170, 42, 62],
  [290, 38, 70],
]

const colour = ([hue, saturation, lightness]: readonly number[]) => `hsl(${hue}, ${saturation}%, ${lightness}%)`

/** One for each id, whichever charts it is on. */
export function coloursOf(ids: readonly number[]) {
  const places = [...new Set(ids)]
  return (id: number) => colour(palette[places.indexOf(id) % palette.length])
}

/** Those below a subject have its colour, lighter and darker. */
const shades = [0, 16, -10, 28, -18, 8, -5]

/** A subject has one colour on all charts, by its place among the company's subjects. */
export function subjectColours() {
  const below = new Map<number, number[]>()
  for (const { dmBalanceKmId, parentDmBalanceKmId } of useCompanyStore().dmBalanceAllKm.values())
    below.set(parentDmBalanceKmId, [...(below.get(parentDmBalanceKmId) ?? []), dmBalanceKmId])

  const colours = new Map<number, string>()
  below.get(0)?.forEach((top, place) => {
    const [hue, saturation, lightness] = palette[place % palette.length]
    const round = shades[Math.floor(place / palette.length) % shades.length]
    const shaded = (by: number) => colour([hue, saturation, Math.min(86, Math.max(24, lightness + round + by))])
    colours.set(top, shaded(0))
    below.get(top)?.forEach((id, at) => colours.set(id, shaded(shades[at % shades.length])))
  })
  return (dmBalanceKmId: number) => colours.get(dmBalanceKmId) ?? '#8f959e'
}
