import { useEffect, useState } from 'react'
import { type DesktopBridge, desktopBridge } from '../../platform/bridges'
import { readSession, writeSession } from '../../platform/sessionStore'

// The tray window shows its changes before the main window has stored them. When that does not happen, it loads the
// stored data anew, and says so.

const confirmMs = 3000
const noticeMs = 6000
const failedKey = 'tolvane-tray-ack-failed'

/** Calls `onLost` when the main window has not applied an action in time. Returns the function that ends it. */
export function watchActions(bridge: DesktopBridge | undefined, onLost: () => void): () => void {
  if (!bridge?.onActionSent || !bridge.onActionApplied) return () => {}
  const waiting = new Map<string, ReturnType<typeof setTimeout>>()
  const ends = [
    bridge.onActionSent(id => {
      if (!waiting.has(id)) waiting.set(id, setTimeout(onLost, confirmMs))
    }),
    bridge.onActionApplied(id => {
      clearTimeout(waiting.get(id))
      waiting.delete(id)
    }),
  ]
  return () => {
    for (const end of ends) end()
    for (const timer of waiting.values()) clearTimeout(timer)
  }
}

/** True for a while after a reload that an unconfirmed change has caused. */
export function useTrayWatchdog(): boolean {
  const [hasFailed, setHasFailed] = useState(() => readSession(failedKey) !== null)
  useEffect(() => {
    writeSession(failedKey, null)
    const timer = setTimeout(() => setHasFailed(false), noticeMs)
    return () => clearTimeout(timer)
  }, [])
  useEffect(
    () =>
      watchActions(desktopBridge(), () => {
        writeSession(failedKey, '1')
        location.reload()
      }),
    [],
  )
  return hasFailed
}
