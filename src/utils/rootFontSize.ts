/** The user may have set larger type on the phone: screens with little room then take shorter labels. */
export function getRootFontSize() {
  const text = getComputedStyle(document.documentElement).fontSize
  const size = parseFloat(text)
  return { size, unit: text.replace(String(size), '') }
}

/** How much wider texts are than usual. */
export const textScale = Math.max(1, getRootFontSize().size / 16 || 1)
