import { randomInt } from 'node:crypto'

/** Strokes of the digits on a grid of 4 by 6. */
const strokes: Record<string, string[]> = {
  0: ['1,0 3,0 4,1 4,5 3,6 1,6 0,5 0,1 1,0'],
  1: ['1,1 2,0 2,6', '1,6 3,6'],
  2: ['0,1 1,0 3,0 4,1 4,2 0,6 4,6'],
  3: ['0,0 4,0 2,2 4,3 4,5 3,6 1,6 0,5'],
  4: ['3,6 3,0 0,4 4,4'],
  5: ['4,0 0,0 0,2 3,2 4,3 4,5 3,6 0,6'],
  6: ['3,0 1,1 0,3 0,5 1,6 3,6 4,5 4,4 3,3 0,3'],
  7: ['0,0 4,0 1,6'],
  8: ['1,3 0,2 0,1 1,0 3,0 4,1 4,2 3,3 1,3 0,4 0,5 1,6 3,6 4,5 4,4 3,3'],
  9: ['4,3 1,3 0,2 0,1 1,0 3,0 4,1 4,3 3,6 1,6'],
}

const around = (value: number, spread: number) => (value + (randomInt(2001) / 1000 - 1) * spread).toFixed(1)

/** The code as a picture: lines only, so that it can be read by eye but not out of the source. */
export function drawCode(code: string) {
  const digits = [...code].slice(0, 8)
  const step = 100 / Math.max(digits.length, 4)
  const figures = digits.map((digit, index) => {
    const lean = randomInt(31) - 15
    const x = 12 + index * step
    const lines = (strokes[digit] ?? []).map((line) => {
      const points = line.split(' ').map((point) => {
        const [across, down] = point.split(',').map(Number)
        return `${around(across * 3.4, 0.7)},${around(down * 3.6, 0.7)}`
      })
      return `<polyline points="${points.join(' ')}"/>`
    })
    return `<g transform="translate(${x} ${around(9, 3)}) rotate(${lean} 7 11)">${lines.join('')}</g>`
  })
  const noise = Array.from(
    { length: 5 },
    () => `<path d="M${randomInt(30)} ${randomInt(40)}Q${randomInt(120)} ${randomInt(40)} ${90 + randomInt(30)} ${randomInt(40)}"/>`,
  )
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 40" width="120" height="40" fill="none" stroke-linecap="round" stroke-linejoin="round"><rect width="120" height="40" fill="#eef4fb"/><g stroke="#9db8d6" stroke-width="1">${noise.join('')}</g><g stroke="#24507f" stroke-width="2.4">${figures.join('')}</g></svg>`
}
