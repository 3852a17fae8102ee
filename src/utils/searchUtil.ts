/** Whether what was typed occurs in one of these texts. Capitals, and blanks around it, don't matter. */
export function holds(keyword: string | undefined, ...texts: (string | null | undefined)[]) {
  const word = (keyword ?? '').trim().toLowerCase()
  return word === '' || texts.some((text) => text?.toLowerCase().includes(word))
}
