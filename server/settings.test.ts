/*
 * Checks how the file of settings is read: `writtenNames` finds the names in its text, and
 * `readSettings` refuses those that look like a misspelt setting.
 */
import { expect, it } from 'vitest'
import { readSettings, writtenNames } from './settings'

it.each([
  ['NEW_COMPANY', 'NEW_COMPANIES'],
  ['DATADIR', 'DATA_DIR'],
  ['data_dir', 'DATA_DIR'],
  ['TRUSTED_PROXY', 'TRUSTED_PROXIES'],
  ['DATABASE_URI', 'DATABASE_URL'],
  ['NODE_EVN', 'NODE_ENV'],
])('names what %s in the file of settings was meant to be', (written, meant) => {
  // PORT is written correctly and stands first, so the message has to pick out the other name.
  expect(() => readSettings({}, ['PORT', written])).toThrow(`${written} must be written ${meant}.`)
})

it('goes on with what other programs are set by', () => {
  const others = ['TZ', 'PGHOST', 'PGPORT', 'NODE_OPTIONS', 'HTTPS_PROXY', 'SMTP_URL']
  expect(readSettings({ DEMO: 'off' }, [...others, 'DEMO'])).toMatchObject({ demo: false, newCompanies: true })
})

it('names the line that sets nothing', () => {
  // Spaces, `export`, an empty value and either kind of line end still give a name. The third line
  // below has a `=`, but after a colon, and is refused.
  expect(writtenNames('# A word: and another\r\n\r\nPORT = 80\nexport DEMO=off\nHOST=\n').sort()).toEqual(['DEMO', 'HOST', 'PORT'])
  for (const line of ['NEW_COMPANIES off', 'NEW_COMPANIES: off', ' NEW_COMPANIES:https://example.com?a=b'])
    expect(() => writtenNames(`PORT=80\n${line}\n`)).toThrow('Line 2 of')
})
