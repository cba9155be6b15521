import { useEffect, useRef, useState } from 'react'
import { seal, unseal } from '../platform/secrets'

let lastChange = Promise.resolve()

/** For a button that uses a secret right after it was typed: sealing takes a moment. */
export const secretsSealed = () => lastChange

/** A secret as it is typed, while only its sealed form is kept. */
export function useSealedText(sealed: string, onSeal: (sealed: string) => void) {
  const [text, setText] = useState<string | null>(null)
  /** The last text that was typed here, once it is sealed. */
  const latest = useRef<{ sealed?: string }>({})

  useEffect(() => {
    const before = latest.current
    if (sealed === before.sealed) return
    // Typed meanwhile, it stays.
    unseal(sealed).then(stored => {
      if (latest.current === before) setText(stored)
    })
  }, [sealed])

  async function keep(next: string) {
    const typed: { sealed?: string } = {}
    latest.current = typed
    typed.sealed = await seal(next)
    if (latest.current === typed) onSeal(typed.sealed)
  }
  function change(next: string) {
    setText(next)
    lastChange = keep(next)
  }
  return [text ?? '', change] as const
}
