/*
 * Checks the patterns from two tables. The first holds, for each pattern, texts it must take and
 * texts it must refuse; the second pins what `fits` answers when a text is judged: true, false or
 * a message.
 */
import { expect, test } from 'vitest'
import { fits, validateUtil } from './validateUtil'

/**
 * The sign is one UTF-16 unit, so `length` is also the length the patterns and `fits` count.
 */
const long = (length: number) => '账'.repeat(length)

/**
 * Keyed by the names in `validateUtil`, so a pattern added there without cases here fails the type
 * check.
 */
const cases: Record<keyof typeof validateUtil, { takes: string[]; refuses: string[] }> = {
  password: {
    takes: ['abc123', '1234567890123456789a'],
    refuses: ['abc12', '12345678901234567890a', 'abcdef', '123456', 'abc 123', 'abc123\n', 'abc123！'],
  },
  mobile: {
    takes: ['13812345678', '14012345678', '16512345678', '17812345678', '19912345678'],
    refuses: ['14212345678', '15412345678', '16812345678', '17912345678', '19412345678', '12812345678', '1381234567', '138123456789'],
  },
  title: {
    takes: ['', '差旅_费#1+2/（3）：4，5', '艾力·买买提', '(a):b,c-d', long(126)],
    refuses: ['差 旅', 'a.b', '<a>', long(127)],
  },
  safeName: { takes: ['门店 1：主管'], refuses: ['甲×乙', '甲～乙', 'a & b'] },
  safeText: {
    takes: [
      '',
      '7～12月 28人×65',
      'a=b; 100%',
      '￥３５０ ¥12',
      '艾力·买买提',
      '第一行\n第二行\t\u3000。',
      '[\\]^_{}~@、Ⅰ“”‘’—《》【】！？；',
      '<b> - >',
      '<SCRIPT',
      long(126),
    ],
    refuses: ['第一行\n第二--行', '/* a', 'a */', '<script', 'say "hi"', "it's", 'a & b', '`', 'a|b', long(127)],
  },
  moneyRate: { takes: ['0.0001', '6.9', '0.00', '100', '1'], refuses: ['0', '06.9', '6.12345', '6.', '.5', '-1', ''] },
  specialCode: { takes: ['', '01,10.aZ'], refuses: ['01 10', '码', '1'.repeat(127)] },
  decimal1: { takes: ['0', '0.13', '0.123456'], refuses: ['1', '0.1234567', '0.', '00'] },
  decimal2: { takes: ['-0.5', '0012', '3', '3.14'], refuses: ['3.', '.5', '+1', '3.141', '1e3', '', '1\n'] },
  decimal4: { takes: ['-0.5', '3.1415'], refuses: ['3.14159', '3.'] },
  salaryTemplateFormula: { takes: ['c1+c2*(c3-0.5)/2', 'c1>5?c2:c3'], refuses: ['', 'd1', 'c1 + c2', 'c1%2'] },
}

test.each(Object.entries(cases))('%s', (name, { takes, refuses }) => {
  const pattern = validateUtil[name as keyof typeof cases]
  // What is left after filtering are the misjudged texts, so a failure names them all instead of
  // stopping at the first.
  expect(takes.filter((text) => !pattern.test(text))).toEqual([])
  expect(refuses.filter((text) => pattern.test(text))).toEqual([])
})

// At 130 signs the first 126 fit, so the length is reported. With a quote in front those 126 no
// longer fit, and the quote is named instead. A sign that occurs twice is named once, in order of
// first appearance.
test.each<[keyof typeof validateUtil, text: string, boolean | string]>([
  ['decimal2', '12.34', true],
  ['decimal2', '12.345', false],
  ['decimal2', '-', '请输入正确的金额。'],
  ['decimal4', '.', '请输入正确的数字。'],
  ['safeText', long(130), '最多126个字，现在有130个。'],
  ['safeText', `"${long(130)}`, '不合规（"）'],
  ['safeText', '水 & 电…--〇…', '不合规（& … -- 〇）'],
])('%s of %s', (name, text, expected) => expect(fits(validateUtil[name], text, '不合规')).toBe(expected))
