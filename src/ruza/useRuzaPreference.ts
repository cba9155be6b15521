import { useSyncExternalStore } from 'react'
import { readText } from '../platform/localStore'
import { storePreference } from '../views'

// What every screen of this feature on the page shares, and the device keeps.

type RuzaPreference = 'notes-sidebar' | 'window-only' | 'mobile-balanced'

const changeEvent = 'tolvane:ruza-preference'
const keyOf = (name: RuzaPreference) => `tl-ruza-${name}`

/** What was chosen since the page was opened, also where the store refuses it. */
const chosen = new Map<RuzaPreference, boolean>()
const isOn = (name: RuzaPreference) => chosen.get(name) ?? readText(keyOf(name)) === '1'

function follow(onChange: () => void) {
  window.addEventListener(changeEvent, onChange)
  return () => window.removeEventListener(changeEvent, onChange)
}

function toggle(name: RuzaPreference) {
  const on = !isOn(name)
  chosen.set(name, on)
  storePreference(keyOf(name), on ? '1' : '0')
  window.dispatchEvent(new CustomEvent(changeEvent, { detail: { name, on } }))
}

export const useRuzaPreference = (name: RuzaPreference) =>
  [useSyncExternalStore(follow, () => isOn(name)), () => toggle(name)] as const
