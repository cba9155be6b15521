import { useState } from 'react'
import { useCommands } from '../core'
import { readText, writeText } from '../platform/localStore'
import type { EraseScope } from '../sync'

const key = 'tolvane-erasing'

/** What is being erased. A page that was closed meanwhile goes on at its next start: nobody keeps half of their data. */
export function useErase() {
  const [eraseScope, setEraseScope] = useState(() => readText(key) as EraseScope | null)
  const commands = useCommands({
    startErase(scope: EraseScope) {
      try {
        writeText(key, scope)
      } catch {
        // A full store is a reason to erase it.
      }
      setEraseScope(scope)
    },
  })
  return { eraseScope, ...commands }
}
