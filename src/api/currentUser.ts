import { fetchSubjectId, refreshTokenKey, subjectIdKey } from './request'
import { getCurrentUserInfo } from './session'

/** Who the user is, asked while the session is renewed. Should it turn out to be another one, the answer doesn't count. */
function ask() {
  const session = localStorage.getItem(subjectIdKey)
  const answer = session && localStorage.getItem(refreshTokenKey) ? getCurrentUserInfo() : undefined
  const counts = fetchSubjectId().then((id) => id === session)
  // Whoever waits for them hears of a failure.
  Promise.all([answer, counts]).catch(() => {})
  return { answer, counts }
}

let early: ReturnType<typeof ask> | undefined

/** For the first screen only: later the user may be somebody else. */
export const askEarly = () => {
  if (localStorage.getItem(refreshTokenKey)) early = ask()
}
export const forgetEarly = () => {
  early = undefined
}

export function askForUser() {
  const asked = early ?? ask()
  forgetEarly()
  return asked
}
