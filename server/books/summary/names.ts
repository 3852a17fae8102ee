/** A record and the words by which people name it, in small letters. */
export interface Named {
  id: number
  words: string[]
}

/** All that a text has of the length of a word. Companies can have hundreds of thousands of words: to search for each would take seconds. */
function piecesOf(text: string) {
  const byLength = new Map<number, Set<string>>()
  return ({ length }: string) => {
    const known = byLength.get(length)
    if (known) return known
    const found = new Set<string>()
    for (let end = length; end <= text.length; end++) found.add(text.slice(end - length, end))
    byLength.set(length, found)
    return found
  }
}

/** More than anybody names at once. They are compared with each other, and a company can have thousands that are named alike. */
const mostNames = 100

/** The records that a text names, those named by the longest word first. A word within a longer one names nothing. */
export function namesIn<Record extends Named>(text: string, records: Record[]) {
  const pieces = piecesOf(text)
  const matches = records.flatMap((record) => {
    const [word] = record.words.filter((word) => word.length > 1 && pieces(word).has(word)).sort((a, b) => b.length - a.length)
    return word ? [{ ...record, word }] : []
  })
  const longest = matches.sort((a, b) => b.word.length - a.word.length).slice(0, mostNames)
  return longest.filter(({ word }) => !longest.some((other) => other.word.length > word.length && other.word.includes(word)))
}

/** Names may hold numbers and words that mean something else: "3号仓库", "门店收款". */
export const withoutNames = (text: string, matches: { word: string }[], mark = ' ') =>
  matches.reduce((rest, { word }) => rest.replaceAll(word, mark.repeat(word.length)), text)
