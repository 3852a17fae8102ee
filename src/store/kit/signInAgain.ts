import { ref } from 'vue'

/** The server no longer knows who is asking, and answers nothing until they have signed in again. */
export const isSignedOut = ref(false)

let lead = () => {}

/** How they come to the sign-in page. Only a tap leads there, so that what is typed stays. */
export const onSignInAgain = (work: typeof lead) => {
  lead = work
}

export const signInAgain = () => lead()

export const signedOutText = '您已退出登录，请重新登录'
