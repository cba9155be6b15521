import { useEffect } from 'react'
import { parsePendingDeepLink } from '../lib/dayLink'
import { askPhone, isAndroidShell, phoneBridge } from '../platform/bridges'
import { isTrayWindow } from '../platform/trayWindow'
import { noteUserRequest } from '../platform/userActs'
import { onForeground } from './foreground'

// What the phone shells ask of the page: a link ("tolvane://task?id=5"), an app shortcut, a tap on a widget. All three
// are routes with parameters, and features answer the routes.

export type LinkParameters = Partial<Record<string, string>>
type Answer = (parameters: LinkParameters) => void

const deepLinkRoutes = new Map<string, Answer>()

/** Returns the function that takes the routes away. */
export function addDeepLinkRoutes(routes: Record<string, Answer>): () => void {
  for (const [route, answer] of Object.entries(routes)) deepLinkRoutes.set(route, answer)
  return () => {
    for (const route of Object.keys(routes)) deepLinkRoutes.delete(route)
  }
}

/** A request that can't be carried out must not keep the next one from its turn. */
function follow(route: string, parameters: LinkParameters) {
  noteUserRequest()
  try {
    deepLinkRoutes.get(route)?.(parameters)
  } catch (error) {
    console.error('[link] failed:', route, error)
  }
}

/** The route is the link's path or, without one, its host. */
export function followDeepLink(link: string): void {
  if (!URL.canParse(link)) return
  const { pathname, host, searchParams } = new URL(link)
  follow(pathname.replace(/^\/+/, '') || host, Object.fromEntries(searchParams))
}

function routePendingDeepLink(): void {
  const link = parsePendingDeepLink(phoneBridge()?.getPendingDeepLink?.())
  if (link) followDeepLink(link)
}

const shortcutPrefix = 'com.tolvane.'

function routePendingActions() {
  routePendingDeepLink()
  const shortcut = parsePendingDeepLink(phoneBridge()?.getPendingShortcutAction?.())
  if (shortcut?.startsWith(shortcutPrefix)) follow(shortcut.slice(shortcutPrefix.length), {})
  const tap = askPhone('getWidgetPendingAction') as { action?: string; taskId?: string | number } | null
  if (tap?.action) follow(tap.action, tap.taskId === undefined ? {} : { id: String(tap.taskId) })
}

/** Time for what else comes back to the foreground to run first. */
const nativeDelayMs = 200

/** Answers what was asked for before the start, and again whenever a phone shell brings the page back. */
export function usePendingActions(dataLoaded: boolean): void {
  useEffect(() => {
    if (!dataLoaded || isTrayWindow()) return
    routePendingActions()
    let timer: ReturnType<typeof setTimeout> | undefined
    const endForeground = onForeground(trigger => {
      if (trigger === 'native') timer = setTimeout(routePendingActions, nativeDelayMs)
    })
    if (isAndroidShell()) globalThis.__tolvaneCheckPendingDeepLink = routePendingDeepLink
    return () => {
      endForeground()
      // What is still asked for is answered by the planner that takes this one's place.
      clearTimeout(timer)
      globalThis.__tolvaneCheckPendingDeepLink = undefined
    }
  }, [dataLoaded])
}
