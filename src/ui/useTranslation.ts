import i18n, { type TFunction } from 'i18next'
import { useSyncExternalStore } from 'react'

// Every button has a text: a screen holds hundreds of these hooks and asks for a thousand texts. Hence one shared answer
// for all of them, which remembers the plain ones, in place of react-i18next's dozen hooks for each.

function remembering(t: (...asked: unknown[]) => string): TFunction {
  const texts = new Map<unknown, string>()
  const remembered = (...asked: unknown[]) => {
    if (asked.length > 1) return t(...asked)
    const text = texts.get(asked[0]) ?? t(...asked)
    texts.set(asked[0], text)
    return text
  }
  return remembered as TFunction
}

const ask = i18n.t as (...asked: unknown[]) => string

/** Until the texts of the user's language are here, the English ones stand for them, and for these the bare keys. */
const untilTheyArrive = ((...asked: unknown[]) => ask(...asked) || asked[0]) as TFunction

const translated = () => ({ t: i18n.isInitialized ? remembering(ask) : untilTheyArrive, i18n })

let present = translated()
const listeners = new Set<() => void>()
for (const event of ['initialized', 'languageChanged']) {
  i18n.on(event, () => {
    present = translated()
    for (const listener of listeners) listener()
  })
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export const useTranslation = () => useSyncExternalStore(subscribe, () => present)
