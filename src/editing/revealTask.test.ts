// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { isTaskDrawn } from './revealTask'

// The first copy fails checkVisibility because of its parent; the second, appended straight to the
// body, is then found.
it('takes no row for drawn that a hidden space keeps', () => {
  const row = '<p data-task-id="a">Lunch</p>'
  document.body.innerHTML = `<div style="display: none">${row}</div>`
  expect(isTaskDrawn('a')).toBe(false)
  document.body.insertAdjacentHTML('beforeend', row)
  expect(isTaskDrawn('a')).toBe(true)
})
