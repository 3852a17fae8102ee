// This comes with the page itself. When the app's own code doesn't, the page is opened again as soon as the server answers.
let isTrying = false

function openAgain() {
  if (isTrying) return
  isTrying = true
  document.getElementById('splash')?.classList.add('told')
  const tryAgain = () => setTimeout(() => fetch('/favicon.svg', { cache: 'no-store' }).then(() => location.reload(), tryAgain), 3000)
  tryAgain()
}

addEventListener('error', ({ target }) => target.tagName === 'SCRIPT' && openAgain(), { capture: true })
addEventListener('unreached', openAgain)
