import { readText, writeText } from './localStore'

const key = 'tolvane_device_id'
let unsaved: string | undefined

/** Names this device to the others that share the planner. Made at its first use. */
export function getDeviceId(): string {
  const stored = readText(key) ?? unsaved
  if (stored) return stored
  unsaved = crypto.randomUUID()
  try {
    writeText(key, unsaved)
  } catch (error) {
    // Without room for it, it holds until the page goes.
    console.error('Error saving data:', key, error)
  }
  return unsaved
}
