import { isMap } from '../lib/isMap'

// What a phone's health data have fed into habits. No user has changed anything by it.

/** The note of such an import, which a habit carries. */
export const isImport = (value: unknown): value is { timestamp: string } =>
  isMap(value) && typeof value.timestamp === 'string' && 'deviceId' in value

export const laterImport = (one: unknown, other: unknown): unknown =>
  isImport(other) && (!isImport(one) || other.timestamp > one.timestamp) ? other : one
