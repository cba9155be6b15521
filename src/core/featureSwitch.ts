import { readText } from '../platform/localStore'

/** Whether a feature is on at start: as stored, else when there are data of its own (a list, or lists in buckets). */
export function readFeatureSwitch(switchKey: string, dataKeys: string[]): boolean {
  const read = (key: string): unknown => JSON.parse(readText(key) ?? 'null')
  try {
    const stored = read(switchKey)
    return stored === null ? dataKeys.some(key => Object.values(read(key) ?? {}).flat().length > 0) : stored === true
  } catch {
    return false
  }
}
