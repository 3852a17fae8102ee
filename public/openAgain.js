// This comes with the page itself. When the app's own code doesn't, the page is opened again as soon as the server answers.
// After three times in vain whoever holds the phone decides: the app forgets them once it is open.
let isTrying = false

function openAgain() {
  if (isTrying) return
  isTrying = true
  const splash = document.getElementById('splash')
  const times = Number(sessionStorage.getItem('openedAgain')) + 1
  splash?.classList.add('told')
  if (times > 3) return splash?.classList.add('left')
  const reload = () => {
    sessionStorage.setItem('openedAgain', times)
    location.reload()
  }
  const tryAgain = () =>
    setTimeout(() => fetch('/favicon.svg', { cache: 'no-store' }).then(({ ok }) => (ok ? reload() : tryAgain()), tryAgain), 3000)
  tryAgain()
}

addEventListener('error', ({ target }) => target.tagName === 'SCRIPT' && openAgain(), { capture: true })
addEventListener('unreached', openAgain)
