import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { isComposing } from '../lib/composition'

// Everything that lies open above the page, from below. Escape closes what is on top and nothing else.

export interface OpenLayer {
  /** The highest is on top, on one level the one opened last. Without a level it joins what is on top already. */
  level?: number
  close(): void
  /** Holds the focus while it is on top. */
  panel?: HTMLElement
  /** The single keys of the page work on. */
  letsKeysPass?: boolean
  /** No key of the page works on, not even undo and search. */
  holdsKeys?: boolean
  /** A dark page that leaves nothing to see of the planner. */
  coversPage?: boolean
}

/** From here on, what lies beneath a layer can't be seen to change: single keys rest. */
const editorLevel = 80

const layers: (OpenLayer & { level: number })[] = []
const watchers = new Set<(opened?: OpenLayer) => void>()

/** Returns the function that takes the layer away again. */
export function addLayer(layer: OpenLayer): () => void {
  const added = { ...layer, level: layer.level ?? layers.at(-1)?.level ?? 0 }
  layers.splice(layers.findLastIndex(other => other.level <= added.level) + 1, 0, added)
  window.addEventListener('keydown', closeTop, true)
  window.addEventListener('pointerdown', notePress, true)
  window.addEventListener('input', noteTyping, true)
  for (const tell of watchers) tell(added)
  return () => {
    layers.splice(layers.indexOf(added), 1)
    for (const tell of watchers) tell()
    if (layers.length) return
    // The press that closes the last layer is remembered until the next one: `notePress` goes on listening.
    window.removeEventListener('keydown', closeTop, true)
    window.removeEventListener('input', noteTyping, true)
  }
}

function closeTop(event: KeyboardEvent) {
  if (event.key !== 'Escape' || isComposing(event)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  // A key held down is one press.
  if (!event.repeat) layers.at(-1)?.close()
}

let topAtPress: (typeof layers)[number] | undefined

/** Heard before a menu closes by the same press. */
function notePress() {
  topAtPress = layers.at(-1)
}

/** Whether what was on top when the last press began has closed since. */
export const hasPressClosedTop = () => topAtPress !== undefined && !layers.includes(topAtPress)

const typedFields = new WeakSet<EventTarget>()

function noteTyping({ target }: Event) {
  if (target) typedFields.add(target)
}

const holdsTypedWords = (panel: HTMLElement) =>
  [...panel.querySelectorAll<HTMLInputElement>('textarea, input:not([type=checkbox], [type=radio])')].some(
    field => field.value !== '' && typedFields.has(field),
  )

/**
 * Returns what closes the panels that lie open now, from the top. It stops at an editor, at words that were typed, and at
 * what no press beside it closes.
 */
export function closerOfPanels(): () => void {
  const open = layers.toReversed()
  return () => {
    for (const layer of open) {
      const { level, panel, close } = layer
      if (!panel || !layers.includes(layer)) continue
      if (level >= editorLevel || panel.dataset.stays || holdsTypedWords(panel)) return
      close()
    }
  }
}

/** The panel that holds the focus. */
export const topPanel = () => layers.findLast(layer => layer.panel)?.panel

const coveringPanel = () => layers.findLast(layer => layer.coversPage)?.panel

/** Tells of each layer that opens, and that one has closed. */
export function watchLayers(onChange: (opened?: OpenLayer) => void): () => void {
  watchers.add(onChange)
  return () => watchers.delete(onChange)
}

/** The panel that covers the planner, if one does: what floats above the planner stands there then. */
export const useCoveringPanel = () => useSyncExternalStore(watchLayers, coveringPanel)

/** Whether anything that holds the focus lies open: a dialog, a sheet, a menu or a full-screen page. */
export const useHasPanel = () => useSyncExternalStore(watchLayers, () => topPanel() !== undefined)

/** `isOverDialogs`: the key works over ordinary dialogs, too. */
export const singleKeysRest = (isOverDialogs = false) =>
  layers.some(layer => layer.level >= editorLevel || !(isOverDialogs || layer.letsKeysPass))

export const allKeysRest = () => layers.some(layer => layer.holdsKeys)

/** For a field or a list with an Escape of its own, such as one that drops what was typed. */
export function useEscape(isOpen: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useEffect(() => (isOpen ? addLayer({ close: () => close() }) : undefined), [isOpen])
}
