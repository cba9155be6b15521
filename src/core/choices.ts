import { readText, removeText, writeText } from '../platform/localStore'
import { makeCell, useWatchedPart } from './members'

// What the user chooses outside the settings' own list, such as the language. While the store has no room for it, the page
// keeps it, and `useSettings` tries again.

interface WaitingChoice {
  text: string | null
  /** What the store holds in its place. */
  stored: string | null
}

const [waitingChoices, setWaiting] = makeCell<Record<string, WaitingChoice>>({})

export const useHasWaitingChoices = () => useWatchedPart(waitingChoices, choices => Object.keys(choices).length > 0)

export function readChoice(key: string): string | null {
  const stored = readText(key)
  const waiting = waitingChoices.now()[key]
  // What another window has written since is the later choice.
  return waiting?.stored === stored ? waiting.text : stored
}

/** Null removes the key. */
export function storeChoice(key: string, text: string | null): void {
  const { [key]: _, ...others } = waitingChoices.now()
  try {
    if (text === null) removeText(key)
    else writeText(key, text)
    setWaiting(others)
  } catch (error) {
    console.error('Error saving data:', key, error)
    setWaiting({ ...others, [key]: { text, stored: readText(key) } })
  }
}

export function storeWaitingChoices(): void {
  for (const key of Object.keys(waitingChoices.now())) storeChoice(key, readChoice(key))
}
