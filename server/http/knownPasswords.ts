const list = (text: string) => text.trim().split(/\s+/)

/** What people write before or after a number, and the numbers they choose, when a password must have letters and digits. */
const words = new Set(
  list(`
    aa aaa qq qqq ww www zz zzz xx ss dd ab abc abcd abcde abcdef aabbcc xyz
    qw qwe qwer qwert qwerty qweasd qaz qazwsx wasd as asd asdf asdfg asdfgh asdfghjkl zx zxc zxcv zxcvb zxcvbn zxcvbnm
    woaini woaiwo aini nihao baobao baobei laopo laogong mima mm china zhongguo
    wang li zhang liu chen yang zhao huang zhou wu xu sun lin gao xiaoming zhangwei wangwei liwei wangjing lijing
    iloveyou love loveyou baby angel sunshine princess happy lucky money flower summer
    password pass admin administrator root user test guest hello welcome letmein master super superman batman
    dragon tiger monkey killer shadow hunter football basketball soccer michael daniel jessica ashley charlie computer
  `),
)

const numbers = new Set(
  list(`
    0 1 2 3 7 8 9 00 01 10 11 12 13 21 22 23 66 69 77 88 99 000 007 110 111 119 120 123 222 321 333 456 520 521 555 666 777 789 888 999
    1111 1122 1212 1234 1314 4321 6666 8888 9999 12345 54321 88888
    000000 111111 112233 121212 123123 123321 123456 147258 159357 159753 222222 321321 333333 456789 520520 521521 555555 654321
    666666 777777 789456 888888 987654 999999 1234567 1314520 1314521 5201314 5211314 7758258 7758521 11111111 11223344 12341234
    12345678 87654321 88888888 147258369 123123123 123456789 987654321 1234567890 0123456789
  `),
)

/** Fingers going over the keys in a pattern, and words with digits for letters. */
const patterns = new Set(
  list(`
    1q2w3e 1q2w3e4r 1q2w3e4r5t 1q2w3e4r5t6y q1w2e3 q1w2e3r4 q1w2e3r4t5 1qaz2wsx 1qaz2wsx3edc 2wsx3edc 2wsx1qaz 1qazxsw2 zaq12wsx
    zaq1xsw2 zaq1zaq1 1qaz1qaz qaz123wsx a1b2c3 a1b2c3d4 1a2b3c 1a2b3c4d a1s2d3 a1s2d3f4 1a2s3d 1a2s3d4f z1x2c3 z1x2c3v4 1z2x3c
    123qweasd 123qweasdzxc 123qwe123 qwe123qwe abc123abc asd123asd 12qwaszx 12qw34er q1q1q1 a1a1a1 3edc4rfv 4rfv5tgb
    passw0rd p4ssw0rd pa55word pa55w0rd il0veyou a123456a a123456b a12345678a abc123def456
  `),
)

const isYear = /^(19[6-9]|20[0-2])\d$/

/** Whether it is one of those that are tried first, whoever's account it is. Capitals make no difference. */
export function isKnownPassword(password: string) {
  const small = password.toLowerCase()
  const [, before, word, after] = /^(\d*)([a-z]+)(\d*)$/.exec(small) ?? []
  const number = before ? (after ? '' : before) : after
  const isPair = (word?.length === 1 || words.has(word)) && (numbers.has(number) || isYear.test(number))
  return isPair || patterns.has(small)
}
