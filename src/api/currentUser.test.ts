/*
 * Checks, with the network calls mocked, that an early answer about the user is handed out once at
 * most, that it counts only while the subject id stays the same, and that without a refresh token
 * no request goes out.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { askEarly, askForUser, forgetEarly } from './currentUser'
import { fetchSubjectId, request } from './request'

// The rest of the module stays real, because currentUser reads localStorage by the key names it
// exports.
vi.mock('./request', async (original) => ({ ...(await original<object>()), fetchSubjectId: vi.fn(async () => 'a1'), request: vi.fn() }))

beforeEach(() => {
  localStorage.setItem('subjectId', 'a1')
  localStorage.setItem('RefreshToken', 'r1')
  // Numbers the answers, so that a test can tell which request one came from.
  let turn = 0
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async () => ({ code: 200, msg: '', data: ++turn }))
})

test('what was asked before the app is there serves its first screen, and nobody after that', async () => {
  askEarly()
  expect(await askForUser().answer).toMatchObject({ data: 1 })
  expect(await askForUser().answer).toMatchObject({ data: 2 })
  askEarly()
  forgetEarly()
  // 4, not 3: the third request was made early, then forgotten.
  expect(await askForUser().answer).toMatchObject({ data: 4 })
})

test('an answer for a session that is over by then does not count', async () => {
  // Differs from the stored a1 for one call only; the next ask gets a1 again.
  vi.mocked(fetchSubjectId).mockResolvedValueOnce('b2')
  expect(await askForUser().counts).toBe(false)
  expect(await askForUser().counts).toBe(true)
})

test('nobody is asked for who was never signed in here', () => {
  localStorage.removeItem('RefreshToken')
  askEarly()
  expect(askForUser().answer).toBeUndefined()
  expect(request).not.toHaveBeenCalled()
})
