/** Joins the pages of a browser as the desktop shell joins its windows. */
export function joinWindows(platform?: string) {
  type Listener = (value: unknown) => void
  const channel = new BroadcastChannel('shell')
  const listeners: Record<string, Set<Listener>> = {}
  const raise = (name: string, value: unknown) => {
    for (const listener of listeners[name] ?? []) listener(value)
  }
  const subscribe = (name: string) => (listener: Listener) => {
    listeners[name] ??= new Set()
    listeners[name].add(listener)
    return () => listeners[name]?.delete(listener)
  }
  channel.onmessage = ({ data: { name, value, id } }) => {
    raise(name, value)
    // Only a page with a listener for this name answers, so an action counts as applied once some
    // page could take it. The answer carries no id, so it is not answered in turn.
    if (id && listeners[name]?.size) channel.postMessage({ name: 'onActionApplied', value: id })
  }
  const events = [
    'onBackgroundAction',
    'onActionSent',
    'onActionApplied',
    'onTrayNavigate',
    'onCurrentTask',
    'onReminders',
    'onFocusState',
  ]
  Object.assign(window, {
    DesktopShellBridge: {
      isDesktopShell: true,
      platform,
      ...Object.fromEntries(events.map(name => [name, subscribe(name)])),
      backgroundAction(value: object) {
        const id = crypto.randomUUID()
        // A BroadcastChannel does not deliver to the object that posts, so the sender's own
        // listeners are told here. They are told before the post, so that onActionSent comes ahead
        // of the onActionApplied with the same id.
        raise('onActionSent', id)
        channel.postMessage({ name: 'onBackgroundAction', value, id })
      },
      openMainAt: (value: object) => channel.postMessage({ name: 'onTrayNavigate', value }),
      pushReminders: (value: object[]) => channel.postMessage({ name: 'onReminders', value }),
      pushFocusState: (value: object) => channel.postMessage({ name: 'onFocusState', value }),
      pushCurrentTask: (value: object) => channel.postMessage({ name: 'onCurrentTask', value }),
    },
  })
}
