import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useCommands } from '../../../core'
import { type DialItem, isFrame } from '../dialItems'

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
export function useDialSelection(date: string, isResting: boolean, defaultOf: () => DialItem | null) {
  const [selected, setSelected] = useState<DialItem | null>(null)
  const [popup, setPopup] = useState<PopupItem | null>(null)
  const listbox = useRef<HTMLDivElement>(null)
  const hovered = useRef<DialItem['id']>(undefined)
  const [clearTimer, popupTimer] = [useTimer(), useTimer()]

  const [shownDate, setShownDate] = useState(date)
  if (date !== shownDate) {
    setShownDate(date)
    setPopup(null)
    setSelected(null)
  }
  // Nobody is there to see another item than the present one.
  if (isResting && selected) setSelected(null)
  // Whoever walks through the items by keys goes on with those of the other day.
  const selectIfFocused = useEffectEvent(() => {
    if (!isResting && document.activeElement === listbox.current) setSelected(defaultOf())
  })
  useEffect(() => selectIfFocused(), [date])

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
    /** Called with each move of a pointer. */
    hover(item: DialItem | null) {
      if (item?.id === hovered.current) return
      hovered.current = item?.id
      if (item) commands.select(item)
      else clearTimer.start(() => setSelected(null), afterPointer)
    },
    tap(item: DialItem) {
      // Under a mouse it is chosen already, though perhaps not yet drawn so.
      const isChosen = item.id === selected?.id || item.id === hovered.current
      if (isChosen && !isFrame(item)) return commands.open(item)
      setSelected(item)
      clearTimer.start(() => setSelected(null), afterTap)
    },
  })
  return { selected, popup, listbox, ...commands }
}
