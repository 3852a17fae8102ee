/** A trade, read háng: the dictionary has it in a few words only, such as 银行. Not so at the end of 旅行 and its like. */
const trade = /(?<=[招交分央投])行|(?<=[^旅步骑飞出远畅前随])行(?=$|[^\p{L}]|有限|公司)/gu

/**
 * The initials by which a name is searched: 重庆银行 gives "cqyh", "A区 2号" gives "aq2h". Surnames have readings of their own.
 * The dictionary is loaded when the first name is written.
 */
export async function firstSpell(name: string, { isPerson = false } = {}) {
  const { pinyin } = await import('pinyin-pro')
  const text = name.normalize('NFKC')
  const initials = pinyin(isPerson ? text : text.replace(trade, '航'), {
    pattern: 'first',
    toneType: 'none',
    type: 'array',
    surname: isPerson ? 'head' : 'off',
  })
  return initials
    .join('')
    .toLowerCase()
    .replace(/[^a-z\d]/g, '')
}
