import { useSyncExternalStore } from 'react'

export interface DeviceClass {
  isPhone: boolean
  /** A phone, or any window as narrow as one. */
  isMobile: boolean
  isTablet: boolean
}

// One lasting record a class, so that a resize within it changes nothing downstream.
const phone: DeviceClass = { isPhone: true, isMobile: true, isTablet: false }
const narrowWindow: DeviceClass = { isPhone: false, isMobile: true, isTablet: false }
const tablet: DeviceClass = { isPhone: false, isMobile: false, isTablet: true }
const desk: DeviceClass = { isPhone: false, isMobile: false, isTablet: false }

const touchOnly = '(pointer: coarse) and (hover: none)'

const queries = new Map<string, MediaQueryList>()

/** Asked with each drawing of the planner: the browser reads a query only once. */
function matches(query: string): boolean {
  const known = queries.get(query) ?? window.matchMedia(query)
  queries.set(query, known)
  return known.matches
}

function readDeviceClass(): DeviceClass {
  const width = window.innerWidth
  const isCoarse = matches(touchOnly) || (navigator.maxTouchPoints > 0 && !matches('(pointer: fine)'))
  if (isCoarse && Math.min(screen.width, screen.height) < 600) return phone
  if (width < 721) return narrowWindow
  return isCoarse && width < 1200 ? tablet : desk
}

function readColumnCount(): number {
  if (window.innerWidth >= 1600) return 3
  return window.innerWidth >= 1200 ? 2 : 1
}

function watchWindow(onChange: () => void): () => void {
  const pointer = window.matchMedia(touchOnly)
  window.addEventListener('resize', onChange)
  window.addEventListener('orientationchange', onChange)
  pointer.addEventListener('change', onChange)
  return () => {
    window.removeEventListener('resize', onChange)
    window.removeEventListener('orientationchange', onChange)
    pointer.removeEventListener('change', onChange)
  }
}

/** How many days stand side by side. */
export const useColumnCount = () => useSyncExternalStore(watchWindow, readColumnCount, () => 1)

export const useWindowWidth = () => useSyncExternalStore(watchWindow, () => window.innerWidth)

export const useDeviceClass = () => useSyncExternalStore(watchWindow, readDeviceClass, () => desk)

export const useIsLandscape = () =>
  useSyncExternalStore(
    watchWindow,
    () => window.innerWidth > window.innerHeight,
    () => false,
  )
