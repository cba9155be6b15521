import { useEffect, useEffectEvent, useState } from 'react'
import { isComposing } from '../../lib/composition'
import { isTextTarget } from '../../lib/textTarget'
import { allKeysRest, singleKeysRest } from '../../ui/escapeStack'
import { type PlannerKey, pressedKey } from './keyTable'

type PageKey = Pick<PlannerKey, 'presses' | 'reach'>

/** Through days, and through what was done: these go on while their key is held. All others do their work once. */
const steps = /Arrow|Space|\+[yz]$/

/** Lets the keys work on the whole page. */
export function useKeyboardShortcuts(keys: PageKey[]) {
  /** Whoever goes through the page by Tab presses its buttons by Enter and Space, whatever else these do. */
  const [hand] = useState({ isTabbing: false })

  const isHeard = ({ reach }: PageKey, { key, target }: KeyboardEvent) => {
    if (allKeysRest()) return false
    if (reach === 'everywhere') return true
    const pressesTarget = hand.isTabbing && (key === 'Enter' || key === ' ') && target !== document.body
    return !isTextTarget(target) && !pressesTarget && !singleKeysRest(reach === 'dialogs')
  }
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'Tab') hand.isTabbing = true
    const name = event.defaultPrevented || isComposing(event) ? null : pressedKey(event)
    const key = name && keys.find(({ presses }) => presses[name])
    if (!key || !isHeard(key, event)) return
    const isLeft = (!event.repeat || steps.test(name)) && key.presses[name]?.() === false
    if (!isLeft) event.preventDefault()
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKeyDown(event)
    const takePointer = () => {
      hand.isTabbing = false
    }
    document.addEventListener('keydown', listen)
    document.addEventListener('pointerdown', takePointer, true)
    return () => {
      document.removeEventListener('keydown', listen)
      document.removeEventListener('pointerdown', takePointer, true)
    }
  }, [hand])
}
