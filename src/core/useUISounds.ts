/*
 * Plays interface and focus sounds by looking up their tones and handing them to one output per
 * mounted hook. The switch is read at each call, not from the last render, and is stored on this
 * device only.
 */
import { useState } from 'react'
import { createSoundOutput } from '../platform/soundOutput'
import { useCommands, useSharedState } from './members'
import { jsonSlice } from './storedSlice'
import { type FocusSound, focusTones, type UISound, uiTones } from './uiSounds'

export function useUISounds() {
  const [soundEnabled, setSoundEnabled] = useSharedState(true)
  const [play] = useState(createSoundOutput)
  const commands = useCommands({
    playUISound(name: UISound) {
      if (setSoundEnabled.now()) play(uiTones[name])
    },
    playFocusSound(phase: FocusSound) {
      if (setSoundEnabled.now()) play(focusTones[phase])
    },
  })
  const slices = [jsonSlice('dar-adarave-sound-enabled', setSoundEnabled, { deviceOnly: true })]
  return { soundEnabled, setSoundEnabled, ...commands, slices }
}
