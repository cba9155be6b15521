import { useEffect, useRef, useState } from 'react'
import { seal, unseal } from '../platform/secrets'

/** A secret as it is typed, while only its sealed form is kept. */
export function useSealedText(sealed: string, onSeal: (sealed: string) => void) {
  const [text, setText] = useState<string | null>(null)
  const latest = useRef('')

  useEffect(() => {
    // Typed meanwhile, it stays.
    unseal(sealed).then(stored => setText(typed => typed ?? stored))
  }, [sealed])

  async function change(next: string) {
    setText(next)
    latest.current = next
    const sealedNext = await seal(next)
    if (latest.current === next) onSeal(sealedNext)
  }
  return [text ?? '', change] as const
}
