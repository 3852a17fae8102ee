/*
 * Runs the same tests against port 5106, where a server must already listen.
 */
import base from './playwright.config.ts'
export default { ...base, webServer: undefined, outputDir: '/tmp/lists/pw', use: { ...base.use, baseURL: 'http://localhost:5106' } }
