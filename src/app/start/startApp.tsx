/*
 * Starts the page: sets up its listeners and shims, loads the texts, prepares the app and renders
 * it when both are done. Failed texts don't hold it up, but without a finished preparation nothing
 * is rendered. Afterwards it follows changes of language, reloads a restored page whose data
 * others have changed, and gives way to a waiting screen during a reset.
 */
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { AccountGate, takeMailLink } from '../../accounts'
import { reloadWithViews } from '../../core/midnight'
import { startAndroidLocaleSync, syncIosLanguage } from '../../core/shellLanguage'
import { buildMenuLabels, followChosenLanguage, i18n, startTranslation } from '../../core/translation'
import { desktopBridge } from '../../platform/bridges'
import { turnOfOthers } from '../../platform/localStore'
import { lendOwnToken } from '../../platform/ownRelay'
import { installDigestShim, installNewerFunctions, installRandomUuid } from '../../platform/platformShims'
import { followResets } from '../../platform/resetFlag'
import { clearSession } from '../../platform/sessionStore'
import { isTrayWindow } from '../../platform/trayWindow'
import { ownServerToken } from '../../syncServer/connection'
import { ignoreHeldKeys } from '../../ui/heldKey'
import { watchPresses } from '../../ui/heldPress'
import { watchLostFields } from '../../ui/lostField'
import { ignoreSecondPress } from '../../ui/secondPress'
import { leaveClosedSheets } from '../../ui/sheetHistory'
import { App, prepareApp } from '../App'
import { AppErrorBoundary } from '../shown/AppErrorBoundary'
import { accountEndings } from '../stored/accountEndings'
import { ErasedElsewhere } from './ErasedElsewhere'

export function startApp(): void {
  takeMailLink()
  lendOwnToken(ownServerToken)
  ignoreSecondPress()
  watchPresses()
  ignoreHeldKeys()
  watchLostFields()
  // Neither promise is awaited here, so texts and preparation run side by side. Their callbacks
  // can't run before this function returns, by which time the shims below are installed.
  const translation = startTranslation()
  const prepared = prepareApp()
  installRandomUuid()
  installDigestShim()
  installNewerFunctions()
  leaveClosedSheets()
  renewOnReturn()
  translation
    .catch(error => console.error('Translations failed to load; continuing in English:', error))
    .then(() => {
      // This runs after failed texts too, since the catch has dealt with the error. Should a step
      // here throw, the finally below still renders.
      startAndroidLocaleSync()
      syncIosLanguage()
      followLanguage()
      i18n.on('languageChanged', followLanguage)
      followChosenLanguage()
    })
    .finally(() => prepared.then(renderRoot))
}

/** Back can show the page as it was left: that knows nothing of what others have written or erased since. */
function renewOnReturn() {
  let turnWhenLeft = 0
  window.addEventListener('pagehide', () => {
    turnWhenLeft = turnOfOthers()
  })
  // A page restored from the browser's cache doesn't run its scripts again, so the turn noted on
  // leaving is still here to compare. An equal turn means that no other window has written, and
  // the page stays as it is.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted || turnOfOthers() === turnWhenLeft) return
    // Whoever left has answered the browser's question. Asked again, they could stay, and keep the old plans.
    window.addEventListener('beforeunload', event => event.stopImmediatePropagation(), true)
    reloadWithViews()
  })
}

function followLanguage() {
  // The calm layout speaks Chinese in every language, as the page document says.
  const isCalmLayout = !isTrayWindow() && new URLSearchParams(location.search).get('layout') !== 'classic'
  if (!isCalmLayout) document.documentElement.lang = i18n.resolvedLanguage ?? 'en'
  // The menu belongs to the shell, so it follows the language in the calm layout too.
  sendMenuLabels()
}

function sendMenuLabels() {
  desktopBridge()?.setApplicationMenuLabels?.(buildMenuLabels(i18n.t))
}

function renderRoot() {
  const element = document.getElementById('root')
  if (!element) throw new Error('The page has no element "root"')
  const root = createRoot(element)
  root.render(
    <StrictMode>
      <AppErrorBoundary>
        <AccountGate endings={accountEndings}>
          <App />
        </AccountGate>
      </AppErrorBoundary>
    </StrictMode>,
  )
  // Rendering into the same root replaces the whole tree, account gate included, so the planner is
  // unmounted while the other window erases.
  followResets({
    begun: () => root.render(<ErasedElsewhere />),
    over() {
      clearSession()
      location.reload()
    },
  })
}
