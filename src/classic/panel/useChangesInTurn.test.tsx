// @vitest-environment happy-dom
import { render, screen, waitFor } from '@testing-library/react'
import { useRef } from 'react'
import { expect, test, vi } from 'vitest'
import { useChangesInTurn } from './useChangesInTurn'

const rowHeight = 100

function List({ rows }: { rows: { id: number; title: string }[] }) {
  const list = useRef<HTMLUListElement>(null)
  return (
    <ul ref={list}>
      {useChangesInTurn(rows, list).map(({ id, title }) => (
        <li key={id}>{title}</li>
      ))}
    </ul>
  )
}

const titles = () => screen.getAllByRole('listitem').map(({ textContent }) => textContent)
const rowsOf = (title: string, ids = Array.from({ length: 60 }, (_, id) => id)) => ids.map(id => ({ id, title }))

test('what is in sight changes at once, what is drawn ahead follows, and a row that goes is gone', async () => {
  // happy-dom does no layout, so a row's place is derived from its index: row 10 starts at 1000
  // pixels.
  vi.spyOn(HTMLLIElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLLIElement) {
    const top = rowHeight * [...(this.parentElement?.children ?? [])].indexOf(this)
    return new DOMRect(0, top, 300, rowHeight)
  })
  const { rerender } = render(<List rows={rowsOf('old')} />)
  // Without row 0 the others move up by one, while the hook still measures each at its former
  // index.
  const [, ...others] = rowsOf('new')
  rerender(<List rows={others} />)
  const inSight = Math.floor(innerHeight / rowHeight)
  expect(titles()).toHaveLength(59)
  expect(new Set(titles().slice(0, inSight))).toEqual(new Set(['new']))
  // This row stood at `inSight + 3` before, which is surely below the window's edge yet near
  // enough to be held back.
  expect(titles()[inSight + 2]).toBe('old')
  // Each turn lets up to eight waiting rows through, so this can take several frames.
  await waitFor(() => expect(new Set(titles())).toEqual(new Set(['new'])))
})
