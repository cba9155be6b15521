import { isOwnReloadHeld, reloadWithViews } from '../../core/midnight'
import { isReloadHeld, whenIdle } from '../../core/pageBusy'

// The worker keeps the whole page on the device, so that it opens offline. A newer one waits until no window is in use:
// it brings other files, and a dialog that the old page loads after that would fail.

const idleSecondsNeeded = 5

export function registerServiceWorker(): void {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  reloadForNewWorker()
  window.addEventListener('load', async () => {
    try {
      letNewWorkerIn(await navigator.serviceWorker.register('/worker.js', { scope: '/' }))
    } catch (error) {
      console.warn('The page will not open offline:', error)
    }
  })
}

function reloadForNewWorker() {
  // The first worker of all brings the files that the page already runs with.
  let isNewer = navigator.serviceWorker.controller !== null
  navigator.serviceWorker.addEventListener('controllerchange', () => {
    if (isNewer) whenIdle(reloadWithViews, isReloadHeld)
    isNewer = true
  })
}

/** Every window does this, so that each can ask the others. */
function letNewWorkerIn(registration: ServiceWorkerRegistration) {
  const windows = new BroadcastChannel('windows-in-use')
  let idleSeconds = 0
  windows.addEventListener('message', ({ data }) => {
    if (data === 'in use') idleSeconds = 0
    else if (isOwnReloadHeld()) windows.postMessage('in use')
  })
  setInterval(() => {
    if (!registration.waiting) return
    // Counted, since between two fields nothing has the focus.
    idleSeconds = isOwnReloadHeld() ? 0 : idleSeconds + 1
    if (idleSeconds > idleSecondsNeeded) registration.waiting.postMessage({ type: 'SKIP_WAITING' })
    else windows.postMessage('in use?')
  }, 1000)
}
