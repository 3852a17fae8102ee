/**
 * The initials by which a name is searched: 重庆银行 gives "cqyh", "A区 2号" gives "aq2h". Surnames have readings of their own.
 * The dictionary is loaded when the first name is written.
 */
export async function firstSpell(name: string, { isPerson = false } = {}) {
  const { pinyin } = await import('pinyin-pro')
  const initials = pinyin(name.normalize('NFKC'), { pattern: 'first', toneType: 'none', type: 'array', surname: isPerson ? 'head' : 'off' })
  return initials.join('').toLowerCase().replace(/[^a-z\d]/g, '')
}
