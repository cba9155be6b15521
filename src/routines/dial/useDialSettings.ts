/*
 * Keeps the dial's four settings (layers, ambient, alarm, corners) and pairs each with a slice for
 * its stored JSON. A slice names the storage key, the setter that takes a loaded value, and the
 * function that makes that value complete. Callers get values, setters and slices in one object.
 */
import { jsonSlice, useSharedState } from '../../core'
import { type DialAlarm, settleDialAlarm } from './alarm'
import { type ComplicationSlots, normalizeComplicationSlots } from './complications'

// What the dial shows on this device, and when it takes the screen by itself.

const allLayers = { solar: true, weather: true, calendars: true, routines: true, focus: true, frames: true }
/**
 * Derived from the defaults, so a layer added there joins the type and is filled in as true for
 * settings stored before it.
 */
export type DialLayers = typeof allLayers

export const ambientDelays = [1, 5, 15, 30]
const noAmbient = { auto: false, fromDuzaruz: false, delayMin: 5 }

/** What is missing or of another kind has its default. */
const over =
  <T extends object>(defaults: T) =>
  (stored: T): T => {
    // Walks the names of the defaults, so stored names that are not among them fall away.
    const settled = Object.entries(defaults).map(([name, byDefault]) => {
      // Kinds are compared, not values: a delayMin of "15" is text and gives way to 5, while the
      // number 15 stays.
      const value: unknown = Reflect.get(stored, name)
      return [name, typeof value === typeof byDefault ? value : byDefault]
    })
    return Object.fromEntries(settled) as T
  }

export function useDialSettings() {
  const [dialLayers, setDialLayers] = useSharedState(allLayers)
  const [dialAmbient, setDialAmbient] = useSharedState(noAmbient)
  const [dialAlarm, setDialAlarm] = useSharedState<DialAlarm>(() => settleDialAlarm(null))
  const [dialCorners, setDialCorners] = useSharedState<ComplicationSlots>(() => normalizeComplicationSlots(null))
  const deviceOnly = true
  return {
    dialLayers,
    setDialLayers,
    dialAmbient,
    setDialAmbient,
    dialAlarm,
    setDialAlarm,
    dialCorners,
    setDialCorners,
    slices: [
      jsonSlice('dar-adarave-dial-layers', setDialLayers, { deviceOnly, complete: over(allLayers) }),
      jsonSlice('dar-adarave-dial-ambient', setDialAmbient, { deviceOnly, complete: over(noAmbient) }),
      jsonSlice('dar-adarave-dial-alarm', setDialAlarm, { deviceOnly, complete: settleDialAlarm }),
      jsonSlice('dar-adarave-dial-complications', setDialCorners, {
        deviceOnly,
        isWhole: true,
        kind: normalizeComplicationSlots,
      }),
    ],
  }
}
