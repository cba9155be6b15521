// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { LinkedNote, type LinkedNoteHandle } from './LinkedNote'

vi.mock('../../core', async load => ({
  ...(await load<object>()),
  // LinkedNote reads the minute for the age of the note. From the sync context it takes only the
  // function behind the Obsidian button, which no test here presses, so an empty object will do.
  useAppContext: () => ({ thisMinute: new Date() }),
  useSyncContext: () => ({}),
}))
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key, i18n: {} }) }))
afterEach(cleanup)

/**
 * The "Why: " prefix shows that the reason has gone through unreadableText and wasn't printed by
 * itself.
 */
const texts = { placeholder: '', unreadableText: (error = '') => `Why: ${error}`, conflictText: '', className: '' }

// With a ref, LinkedNote leaves saving to the form, so the blur must not write. Dropping comes
// before unmounting, because the text has to be given up by the time the field goes.
it('writes nothing that the form around it calls off', async () => {
  const save = vi.fn(async () => undefined)
  const form = createRef<LinkedNoteHandle>()
  const source = { load: async () => ({ text: '', lastModified: null }), save }
  const { unmount } = render(<LinkedNote name="House" source={source} ref={form} {...texts} />)
  const field = await screen.findByRole('textbox')
  fireEvent.change(field, { target: { value: 'A roof' } })
  // As a press on "Cancel" does.
  fireEvent.blur(field)
  form.current?.drop()
  unmount()
  expect(save).not.toHaveBeenCalled()
})

// One load resolves with a reason, the other rejects with an Error; both must end in the same
// message.
it.each([
  ['the vault', async () => ({ unreadable: 'no text' })],
  ['a missing network', () => Promise.reject(new Error('no text'))],
])('says why a note can’t be read because of %s', async (_, load) => {
  render(<LinkedNote name="House" source={{ load, save: vi.fn() }} {...texts} />)
  expect(await screen.findByText('Why: no text')).toBeTruthy()
})
