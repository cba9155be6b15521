let isLeft = false
globalThis.addEventListener?.('pagehide', () => (isLeft = true), { capture: true })
globalThis.addEventListener?.('pageshow', () => (isLeft = false))

export const isPageLeft = () => isLeft

/** No further frame may come, and timers come late: what is to be kept is kept at once. */
export const isLeaving = () => isLeft || document.visibilityState === 'hidden'
