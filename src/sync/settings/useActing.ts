import { useState } from 'react'

export type Acting = ReturnType<typeof useActing>

/** Lets a card do one thing at a time: the shells' pickers and the shared file take a while. */
export function useActing() {
  const [isBusy, setBusy] = useState(false)
  async function act(step: () => Promise<unknown>): Promise<void> {
    setBusy(true)
    try {
      await step()
    } finally {
      setBusy(false)
    }
  }
  return { isBusy, act }
}
