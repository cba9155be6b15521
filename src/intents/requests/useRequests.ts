import { useEffect } from 'react'
import { onForeground, useCommands } from '../../core'
import { isAndroidShell } from '../../platform/bridges'
import { isTrayWindow } from '../../platform/trayWindow'
import type { RequestsInput } from './requests'

/** In a frame no link acts: the page around it may have put it there, out of sight. */
const hasAddressIntent = () => window.top === window && new URLSearchParams(location.search).has('action')

/** What the page's address asks for, and other apps on an Android phone. */
export function useRequests(input: RequestsInput & { dataLoaded: boolean }) {
  const { dataLoaded } = input
  const { answerAddress, answerPhone } = useCommands({
    answerAddress: async () => (await import('./requests')).answerAddress(input),
    answerPhone: async () => (await import('./requests')).answerPhone(input),
  })
  useEffect(() => {
    if (dataLoaded && !isTrayWindow() && hasAddressIntent()) void answerAddress()
  }, [dataLoaded, answerAddress])
  useEffect(() => {
    if (!dataLoaded || !isAndroidShell()) return
    void answerPhone()
    const check = () => void answerPhone()
    globalThis.__tolvaneCheckPendingIntent = check
    const endForeground = onForeground(check)
    return () => {
      endForeground()
      if (globalThis.__tolvaneCheckPendingIntent === check) globalThis.__tolvaneCheckPendingIntent = undefined
    }
  }, [dataLoaded, answerPhone])
}
