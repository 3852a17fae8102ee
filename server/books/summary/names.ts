/** A record and the words by which people name it, in small letters. */
export interface Named {
  id: number
  words: string[]
}

/** The records that a text names, those named by the longest word first. A word within a longer one names nothing. */
export function namesIn<Record extends Named>(text: string, records: Record[]) {
  const matches = records.flatMap((record) => {
    const [word] = record.words.filter((word) => word.length > 1 && text.includes(word)).sort((a, b) => b.length - a.length)
    return word ? [{ ...record, word }] : []
  })
  return matches
    .filter(({ word }) => !matches.some((other) => other.word.length > word.length && other.word.includes(word)))
    .sort((a, b) => b.word.length - a.word.length)
}

/** Names may hold numbers and words that mean something else: "3号仓库", "门店收款". */
export const withoutNames = (text: string, matches: { word: string }[], mark = ' ') =>
  matches.reduce((rest, { word }) => rest.replaceAll(word, mark.repeat(word.length)), text)
