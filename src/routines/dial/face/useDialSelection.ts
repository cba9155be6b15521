import { useEffect, useRef, useState } from 'react'
import { useCommands } from '../../../core'
import { type DialItem, isFrame } from '../dialItems'
import type { ItemHandlers } from './DayLayers'

/** What is asked of an item that has no time on the dial. */
export type PopupItem = Exclude<DialItem, { isFrame: true }> | AllDayItem
export interface AllDayItem {
  id: DialItem['id']
  title: string
  completed: boolean
  completable: boolean
  colorHex: string
  isAllDay: true
}

/** What the dial's screen does with an item. */
export interface DialActions {
  toggleItem(item: PopupItem): void
  openItem(item: PopupItem): void
  /** Absent while there is nothing to focus on. */
  startFocus?(): void
}

const afterPointer = 1200
const afterTap = 4000
const popupLife = 20_000

function useTimer() {
  const timer = useRef(0)
  const stop = () => clearTimeout(timer.current)
  useEffect(() => () => clearTimeout(timer.current), [])
  return {
    stop,
    start(action: () => void, delay: number) {
      stop()
      timer.current = window.setTimeout(action, delay)
    },
  }
}

/** Which item is looked at, and of which the actions are open. */
export function useDialSelection(date: string, defaultOf: () => DialItem | null) {
  const [selected, setSelected] = useState<DialItem | null>(null)
  const [popup, setPopup] = useState<PopupItem | null>(null)
  const listbox = useRef<HTMLDivElement>(null)
  const [clearTimer, popupTimer] = [useTimer(), useTimer()]

  const [shownDate, setShownDate] = useState(date)
  if (date !== shownDate) {
    setShownDate(date)
    setPopup(null)
    setSelected(null)
  }

  const commands = useCommands({
    select(item: DialItem | null) {
      clearTimer.stop()
      setSelected(item)
    },
    open(item: PopupItem) {
      setPopup(item)
      popupTimer.start(() => setPopup(null), popupLife)
    },
    close() {
      popupTimer.stop()
      setPopup(null)
    },
    selectDefault: () => setSelected(present => present ?? defaultOf()),
    onEnter(item: DialItem) {
      clearTimer.stop()
      setSelected(item)
    },
    onLeave: () => clearTimer.start(() => setSelected(null), afterPointer),
    onTap(item: DialItem) {
      if (item.id === selected?.id && !isFrame(item)) return commands.open(item)
      setSelected(item)
      clearTimer.start(() => setSelected(null), afterTap)
    },
  })
  const { onEnter, onLeave, onTap } = commands
  const [handlers] = useState<ItemHandlers>({ onEnter, onLeave, onTap })
  return { selected, popup, listbox, handlers, ...commands }
}
