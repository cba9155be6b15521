// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { StrictMode, useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { singleKeysRest, useEscape } from './escapeStack'
import { Layer, type LayerLevel } from './Layer'

/**
 * Picker and question share level 90, so only the order of opening decides between them.
 */
const levels: Record<string, LayerLevel> = { notice: 50, editor: 80, picker: 90, question: 90 }
/**
 * Each part puts its setter here while rendering, which lets a test open and close it from outside
 * the tree.
 */
const changes: Record<string, (isOpen: boolean) => void> = {}

/** A switch and what it opens; the layers are drawn in another order than they open in. */
function Part({ name, children }: { name: string; children?: React.ReactNode }) {
  const [isOpen, setOpen] = useState(false)
  changes[name] = setOpen
  const level = levels[name]
  if (!isOpen || !level) return null
  return (
    <Layer level={level} aria-label={name} backdrop={{}} onClose={() => setOpen(false)}>
      {children}
      <button type="button">{`in ${name}`}</button>
    </Layer>
  )
}

function Field() {
  const [isEditing, setEditing] = useState(false)
  useEscape(isEditing, () => setEditing(false))
  return isEditing ? (
    <input aria-label="title" />
  ) : (
    <button type="button" onClick={() => setEditing(true)}>
      rename
    </button>
  )
}

/**
 * `act` lets the update and its effects finish before the next line of the test looks at the page.
 */
const open = (name: string) => act(() => changes[name]?.(true))
const close = (name: string) => act(() => changes[name]?.(false))
/**
 * Layers are appended to the end of the body as they open, so this lists them by opening, not by
 * level.
 */
const shown = () => screen.queryAllByRole('dialog').map(dialog => dialog.getAttribute('aria-label'))
/**
 * The key goes to whatever has the focus, as a real one would. The result is false once a handler
 * has prevented the default.
 */
const press = (key: string, more = {}) => fireEvent.keyDown(document.activeElement ?? document.body, { key, ...more })

beforeEach(() => {
  // The test DOM does no layout, so every element is declared visible.
  vi.spyOn(HTMLElement.prototype, 'checkVisibility').mockReturnValue(true)
  // Strict mode runs each effect, its cleanup and the effect again on mounting, so a layer that
  // registers without cleaning up would show.
  render(
    <StrictMode>
      <button type="button">page</button>
      <Part name="picker" />
      <Part name="question" />
      <Part name="editor">
        <Field />
      </Part>
      <Part name="notice" />
    </StrictMode>,
  )
  // The place to which the focus has to return once all layers are gone.
  screen.getByText('page').focus()
})
afterEach(cleanup)

it('closes by Escape what is on top: by level, then by the order of opening', () => {
  const onPage = vi.fn()
  document.addEventListener('keydown', onPage)
  for (const name of ['editor', 'question', 'picker', 'notice']) open(name)
  expect(shown()).toEqual(['editor', 'question', 'picker', 'notice'])
  // Picker goes before question because it opened later on the same level 90, then editor at 80.
  // Notice opened last of all but goes last, being at 50.
  for (const rest of [['editor', 'question', 'notice'], ['editor', 'notice'], ['notice'], []]) {
    // False means that a layer took the key. The repeat that follows is a key held down, which
    // must not close the next layer as well.
    expect(press('Escape')).toBe(false)
    // Still the same press.
    if (rest.length) press('Escape', { repeat: true })
    expect(shown()).toEqual(rest)
  }
  expect(onPage).not.toHaveBeenCalled()
  // With no layer left, the same key reaches the page with its default intact.
  expect(press('Escape')).toBe(true)
  expect(onPage).toHaveBeenCalledOnce()
  document.removeEventListener('keydown', onPage)
})

it('leaves Escape to an input method, then to the field that has one of its own', () => {
  open('editor')
  fireEvent.click(screen.getByText('rename'))
  // Composition is marked in two ways, by `isComposing` or by key code 229, and either has to
  // leave the field in editing.
  press('Escape', { isComposing: true })
  press('Escape', { keyCode: 229 })
  expect(screen.queryByLabelText('title')).not.toBeNull()
  press('Escape')
  expect(screen.queryByLabelText('title')).toBeNull()
  expect(shown()).toEqual(['editor'])
})

it('gives the focus back, also past a layer that has gone meanwhile', () => {
  open('editor')
  screen.getByText('in editor').focus()
  open('question')
  close('question')
  expect(document.activeElement?.textContent).toBe('in editor')
  open('question')
  // The button that question would give the focus back to goes away with the editor, so closing
  // question has to reach further back, to the page.
  close('editor')
  expect(document.activeElement?.getAttribute('aria-label')).toBe('question')
  close('question')
  expect(document.activeElement?.textContent).toBe('page')
})

it('takes no focus away from what lies above', () => {
  open('editor')
  screen.getByText('in editor').focus()
  // Notice opens later but at 50 lies below the editor at 80, so the focus stays put until the
  // editor closes.
  open('notice')
  expect(document.activeElement?.textContent).toBe('in editor')
  close('editor')
  expect(document.activeElement?.getAttribute('aria-label')).toBe('notice')
})

it('lets the single keys of the page rest', () => {
  expect(singleKeysRest()).toBe(false)
  open('notice')
  expect(singleKeysRest()).toBe(true)
})
