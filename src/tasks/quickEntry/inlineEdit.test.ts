/*
 * Types titles into an inline edit and checks what saving it would change.
 */
import { expect, it } from 'vitest'
import { inlineChanges, startInlineEdit, typeInlineTitle } from './inlineEdit'

it('sets what a notation says as long as that stands in the title', () => {
  const friday = { text: '@fri', fields: { date: '2026-03-13' } }
  const moved = typeInlineTitle(startInlineEdit({ id: 't1', title: 'Lunch' }), 'Lunch @fri', friday)
  // No fragment was passed for "$50", so it stays in the title.
  expect(inlineChanges(typeInlineTitle(moved, 'Lunch @fri for $50', null))).toEqual({
    title: 'Lunch for $50',
    date: '2026-03-13',
  })
  expect(inlineChanges(typeInlineTitle(moved, 'Lunch @frida', null))).toEqual({ title: 'Lunch @frida' })
})
