/*
 * Turns a code into a PNG picture that a person can read and that comes out differently each time.
 * drawCode fills one sheet of shades, from 0 for paper to 1 for ink, first with four crossing
 * lines and then with the digits, adds grain and hands it to png as places in a palette. Each
 * stroke goes through rounded for its curves and then through the drawing's line, which stamps it
 * on the sheet dot by dot.
 */
import { png } from './png'

type Point = readonly [x: number, y: number]

/** Ways to write each digit: strokes on a grid of 4 by 6. Corners are rounded off, but where a point stands twice. */
const digits: Record<string, string[][]> = {
  0: [['2,0 0.7,0 0,1.4 0,3 0,4.6 0.7,6 2,6 3.3,6 4,4.6 4,3 4,1.4 3.3,0 2,0']],
  1: [['0.6,1.6 2.2,0 2.2,0 2.2,6'], ['0.6,1.6 2.2,0 2.2,0 2.2,6', '0.7,6 3.7,6']],
  2: [['0,1.5 0,0 2,0 4,0 4,1.8 3,3.4 0,6 0,6 4,6']],
  3: [
    ['0,0.8 0.6,0 2,0 4,0 4,2.8 1.6,2.8', '1.6,2.8 4,2.8 4,6 2,6 0.5,6 0,5'],
    ['0,0 3.8,0 3.8,0 1.7,2.5 1.7,2.5 4,2.5 4,6 2,6 0.4,6 0,5'],
  ],
  4: [['3,6 3,0 3,0 0,4.2 0,4.2 4,4.2'], ['0.8,0 0,3.8 0,3.8 4,3.8', '3,1.6 3,6']],
  5: [['3.8,0 0.5,0 0.5,0 0.3,2.6 0.3,2.6 2,2 4,2.2 4,6 2,6 0.5,6 0,5']],
  6: [['3.5,0 1.2,0.8 0,3 0,6 2,6 4,6 4,2.8 2,2.8 0.4,2.8 0.2,4.2']],
  7: [['0,0 4,0 4,0 1.6,6'], ['0,0.2 4,0 4,0 2.2,3 1.8,6']],
  8: [['2,2.8 0.2,2.6 0.2,0 2,0 3.8,0 3.8,2.6 2,2.8 0,3 0,6 2,6 4,6 4,3 2,2.8']],
  9: [['3.8,2 3.6,3.3 2,3.3 0,3.3 0,0 2,0 4,0 4,3 3.6,4.6 2.6,6'], ['3.8,1.8 3.6,3.2 2,3.2 0,3.2 0,0 2,0 4,0 3.9,1.8 3.9,1.8 3.7,6']],
}

/** Three points for each of the 66 by 28 that the app shows it in. */
const width = 198
const height = 84

const paper = [238, 244, 251]
const ink = [30, 66, 110]
/**
 * Shade 0 is paper and shade 31 is ink: red runs from 238 to 238 + (30 - 238) * 31 / 31 = 30.
 * drawCode scales by the same 31, so the two must change together.
 */
const palette = Array.from({ length: 32 }, (_, shade) => {
  const mixed = paper.map((light, index) => Math.round(light + ((ink[index] - light) * shade) / 31))
  return mixed as [number, number, number]
})

const between = (low: number, high: number) => low + (high - low) * Math.random()
const oneOf = <T>(choices: T[]) => choices[Math.floor(Math.random() * choices.length)]

/**
 * Cuts corners by replacing each stretch with its points at a quarter and at three quarters: 0,0
 * to 4,0 gives 1,0 and 3,0. Both ends stay, and each round doubles the number of points. A point
 * that stands twice makes a stretch without length, which yields that point again and so keeps the
 * corner sharp.
 */
function rounded(points: Point[], times = 2): Point[] {
  if (times === 0) return points
  const cut = points.slice(1).flatMap(([x, y], index): Point[] => {
    const [fromX, fromY] = points[index]
    return [0.25, 0.75].map((part) => [fromX + (x - fromX) * part, fromY + (y - fromY) * part])
  })
  return rounded([points[0], ...cut, points.at(-1)!], times - 1)
}

/** A pen on paper that is bent like a flag, another way each time. */
function drawing() {
  const shades = new Float32Array(width * height)
  // Chosen once for each drawing, so that digits and crossing lines bend together.
  const [startX, startY, long, wide] = [between(0, 7), between(0, 7), between(14, 22), between(20, 34)]

  function dot(x: number, y: number, radius: number, strength: number) {
    for (let row = Math.max(0, Math.floor(y - radius)); row < Math.min(height, y + radius + 1); row++)
      for (let column = Math.max(0, Math.floor(x - radius)); column < Math.min(width, x + radius + 1); column++) {
        // The edge fades over one point: with a radius of 3, cover is full up to a distance of
        // 2.5, half at 3 and gone at 3.5.
        const cover = strength * Math.min(1, Math.max(0, radius + 0.5 - Math.sqrt((column - x) ** 2 + (row - y) ** 2)))
        const at = row * width + column
        // The darker shade stays. Adding up would blacken a faint line, since its dots overlap.
        shades[at] = Math.max(shades[at], cover)
      }
  }

  return {
    shades,
    line(points: Point[], thickness: number, strength: number) {
      const swell = between(0, 7)
      let length = 0
      for (const [index, [toX, toY]] of points.slice(1).entries()) {
        const [fromX, fromY] = points[index]
        const distance = Math.hypot(toX - fromX, toY - fromY)
        // Two equal points give no steps, so the loop is skipped and nothing is divided by zero.
        const steps = Math.ceil(distance / Math.max(1, thickness / 3))
        for (let step = 0; step < steps; step++, length += distance / steps) {
          const [x, y] = [fromX + ((toX - fromX) * step) / steps, fromY + ((toY - fromY) * step) / steps]
          const radius = (thickness / 2) * (1 + 0.25 * Math.sin(swell + length / 12))
          dot(x + 2.5 * Math.sin(startX + y / long), y + 3.5 * Math.sin(startY + x / wide), radius, strength)
        }
      }
    },
  }
}

/** An eye reads it at a glance. So does a program made for it: what a code opens has limits of its own. */
export function drawCode(code: string) {
  const { shades, line } = drawing()
  for (let crossing = 0; crossing < 4; crossing++) {
    const path = [0, 0.35, 0.7, 1].map((part): Point => [part * width, between(4, height - 4)])
    line(rounded(path, 3), between(1.2, 2.2), between(0.3, 0.8))
  }
  // Twelve points stay free on either side. Four digits get 174 / 4 = 43.5 points each, and a
  // shorter code gets no wider places.
  const step = (width - 24) / Math.max(4, code.length)
  for (const [index, digit] of [...code].entries()) {
    const [lean, slant] = [between(-0.17, 0.17), between(-0.12, 0.12)]
    const [size, thickness] = [between(8, 9), between(6, 8)]
    const [left, top] = [12 + (index + 0.5) * step + between(-2, 2), height / 2 + between(-4, 4)]
    // A character without strokes leaves its place blank.
    for (const stroke of oneOf(digits[digit] ?? [[]])) {
      const points = stroke.split(' ').map((point): Point => {
        const [across, down] = point.split(',').map(Number)
        // The middle of the grid, 2,3, becomes the origin, so that the digit turns about its own
        // centre. At size 8 it is 48 points high.
        const [x, y] = [(across - 2) * size * 0.95, (down - 3) * size]
        return [left + x * Math.cos(lean) - y * Math.sin(lean) + y * slant, top + y * Math.cos(lean) + x * Math.sin(lean)]
      })
      line(rounded(points), thickness, between(0.85, 1))
    }
  }
  // Held between 0 and 31 after the grain, because each byte must be a place in the palette.
  // Uint8Array drops the fraction.
  const grained = shades.map((shade) => 31 * Math.min(1, Math.max(0, shade + between(-0.08, 0.08))))
  return png(Uint8Array.from(grained), width, palette)
}
