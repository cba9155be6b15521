import { readText, writeText } from './localStore'

/** A name that the device keeps. Made at its first use. */
function keptId(key: string) {
  let unsaved: string | undefined
  return (): string => {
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
}

/** Names this device in records of habits that a health app feeds. */
export const getDeviceId = keptId('tolvane_device_id')

export const syncDeviceIdKey = 'tolvane-device-id'
/** Names this device in files that several devices write. */
export const getSyncDeviceId = keptId(syncDeviceIdKey)
