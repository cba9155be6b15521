import { useEffect, useEffectEvent, useId } from 'react'
import { flushSync } from 'react-dom'
import { isTextTarget } from '../lib/textTarget'
import { addSheetEntry, type HistoryWindow, holdsSheetEntry, takeSheetEntryBack } from './sheetHistory'

interface BackCloseInput {
  /** Marks the entry in the browser's history. */
  key: string
  onClose(): void
  /** Something lies above: Back does nothing then. */
  isCovered(): boolean
  win?: HistoryWindow
}

/** Lets Back close what lies over the page. Returns the function that ends it and takes the history entry back. */
export function bindHistoryBackClose({ key, onClose, isCovered, win = window }: BackCloseInput): () => void {
  const onPopState = () => {
    if (holdsSheetEntry(key, win)) return
    if (isCovered()) callOffEntry = addSheetEntry(key, () => {}, win)
    else onClose()
  }
  let callOffEntry = addSheetEntry(key, () => win.addEventListener('popstate', onPopState), win)
  return () => {
    callOffEntry()
    win.removeEventListener('popstate', onPopState)
    takeSheetEntryBack(key, win)
  }
}

interface HistoryBackCloseInput {
  open?: boolean
  key: string
  onClose(): void
  /** Selects the layers that cover what Back would close; "" for none. */
  coveredBy?: string
}

export function useHistoryBackClose({
  open = true,
  key,
  onClose,
  coveredBy = '.z-\\[80\\], .z-\\[90\\]',
}: HistoryBackCloseInput) {
  const close = useEffectEvent(() => {
    // A field that stores when it is left hears nothing of being taken away.
    const field = document.activeElement as HTMLElement
    if (isTextTarget(field)) flushSync(() => field.blur())
    onClose()
  })
  useEffect(() => {
    if (!open) return
    const isCovered = () => coveredBy !== '' && document.querySelector(coveredBy) !== null
    return bindHistoryBackClose({ key, onClose: () => close(), isCovered })
  }, [open, key, coveredBy])
}

/** For menus and popovers: under a finger, Back closes them, and not what they lie on. */
export function useBackUnderFinger(isOpen: boolean, onClose: () => void) {
  const open = isOpen && matchMedia('(pointer: coarse)').matches
  useHistoryBackClose({ open, key: useId(), onClose, coveredBy: '' })
}
