import { phoneBridge } from './bridges'

const vibrations = {
  light: 10,
  medium: 30,
  heavy: 50,
  success: [30, 50, 30],
  warning: [40, 60, 40],
  error: [60, 40, 60],
}

/** A short pulse under the finger, where the device has one to give. */
export function playHaptic(kind: keyof typeof vibrations = 'medium'): void {
  try {
    const bridge = phoneBridge()
    if (bridge?.triggerHaptic) bridge.triggerHaptic(kind)
    else navigator.vibrate?.(vibrations[kind])
  } catch {
    // Nobody misses it.
  }
}
