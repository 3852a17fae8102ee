/** What was typed, word by word. Capitals don't matter. */
export const wordsOf = (keyword = '') => keyword.toLowerCase().split(/\s+/).filter(Boolean)

/** Whether each word that was typed occurs in one of these texts: "镀锌 螺丝", and initials where they are among the texts. */
export const holds = (keyword: string | undefined, ...texts: (string | null | undefined)[]) =>
  wordsOf(keyword).every((word) => texts.some((text) => text?.toLowerCase().includes(word)))
