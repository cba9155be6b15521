// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { addDeepLinkRoutes, followDeepLink, usePendingActions } from './deepLinks'
import { useForegroundResync } from './foreground'

const answered = vi.fn()
/**
 * Puts the route before its parameters, so one mock shows which route was followed and with what.
 */
const answer = (route: string) => (parameters: object) => answered(route, parameters)
let removeRoutes = () => {}

function startRoutes() {
  const routes = ['task', 'newInboxTask', 'completeTask']
  // The routes live in a map shared by the whole module, so the remover is kept for `afterEach`.
  removeRoutes = addDeepLinkRoutes(Object.fromEntries(routes.map(route => [route, answer(route)])))
}

/** Each queue gives an answer once, as the shells do. */
function phone(queues: Record<'link' | 'shortcut' | 'tap', string[]>) {
  // An empty shortcut queue gives the text "null" and the others a real null, so both ways of
  // saying "nothing" are covered.
  vi.stubGlobal('TolvaneNative', {
    getPendingDeepLink: () => queues.link.shift() ?? null,
    getPendingShortcutAction: () => queues.shortcut.shift() ?? 'null',
    getWidgetPendingAction: () => queues.tap.shift() ?? null,
  })
}

afterEach(() => {
  removeRoutes()
  answered.mockClear()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

// The first link has its route in the host, the second in the path. `undefined` means that no
// answer was called.
test.each([
  ['tolvane://task?id=5', ['task', { id: '5' }]],
  ['https://example.org/task?id=a%20b', ['task', { id: 'a b' }]],
  ['tolvane://elsewhere', undefined],
  ['no link', undefined],
])('%s', (link, expected) => {
  startRoutes()
  followDeepLink(link)
  expect(answered.mock.lastCall).toEqual(expected)
})

test('what a phone has queued is answered once the data are there, and at each return', () => {
  vi.useFakeTimers()
  startRoutes()
  const queues = { link: ['"tolvane://task?id=1"'], shortcut: ['"com.tolvane.newInboxTask"'], tap: [] as string[] }
  phone(queues)
  const { rerender, unmount } = renderHook(
    loaded => {
      useForegroundResync()
      usePendingActions(loaded)
    },
    { initialProps: false },
  )
  // Until the data are loaded the hook takes nothing from the queues; afterwards the link comes
  // before the shortcut.
  expect(answered).not.toHaveBeenCalled()
  rerender(true)
  expect(answered.mock.calls).toEqual([
    ['task', { id: '1' }],
    ['newInboxTask', {}],
  ])

  // One return takes one tap, so task 8 stays queued. The number 7 arrives as the text "7".
  queues.tap.push('{"action":"completeTask","taskId":7}', '{"action":"completeTask","taskId":8}')
  document.dispatchEvent(new Event('tolvaneForeground'))
  vi.advanceTimersByTime(200)
  expect(answered).toHaveBeenLastCalledWith('completeTask', { id: '7' })

  // Unmounting within the 200 ms clears the timer, so the second tap is still there for the next
  // planner.
  document.dispatchEvent(new Event('tolvaneForeground'))
  unmount()
  vi.advanceTimersByTime(200)
  expect(queues.tap).toHaveLength(1)
})
