// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { memo, StrictMode } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMembers, NextFrame, type SharedSetter, useCommands, useSharedState } from './members'

interface Members {
  tasks: string[]
  draft: string
  addTask(title: string): void
}

const [MembersProvider, useMembers, usePart, Rest] = createMembers<Members>('Members')

/**
 * StrictMode draws twice, so the test that drives `App` compares this log as a set; tests that
 * render without that wrapper compare exact lists.
 */
let drawn: string[] = []
let setTasks: SharedSetter<string[]>
let setDraft: SharedSetter<string>
let members: Members

/**
 * Sets a prop from its parent beside its own reading: if the two came from different moments, the
 * log would show it, as in `0 above, 1 here`.
 */
const Count = memo(function Count({ tasksAbove }: { tasksAbove: number }) {
  const { tasks } = useMembers()
  drawn.push(`${tasksAbove} above, ${tasks.length} here`)
  return <p>{tasks.length} tasks</p>
})

/**
 * Drops `Count` at exactly two tasks, so a test can unmount it and bring it back by the number of
 * tasks alone.
 */
const List = memo(function List() {
  const { tasks } = useMembers()
  return tasks.length === 2 ? null : <Count tasksAbove={tasks.length} />
})

/**
 * Leaves the record of its latest drawing in `members`. While drawing it reads only `draft`, so a
 * change of `tasks` passes it by.
 */
const Draft = memo(function Draft() {
  members = useMembers()
  drawn.push(`draft ${members.draft}`)
  return null
})

/**
 * Counts on from the drawn `draft`, not from `setDraft.now()`, so a press that met an older
 * drawing would set too short a text.
 */
const LongerDraft = memo(function LongerDraft() {
  const { draft } = useMembers()
  return <button type="button" onClick={() => setDraft(`${draft}x`)} />
})

/**
 * Made once, so React meets identical elements when `App` draws again and skips them: a screen is
 * drawn anew only when its own reader asks.
 */
const screens = [
  <List key="list" />,
  <Draft key="draft" />,
  <NextFrame key="calm">
    <LongerDraft />
  </NextFrame>,
]

function App() {
  const [tasks, updateTasks] = useSharedState<string[]>([])
  const [draft, updateDraft] = useSharedState('')
  const commands = useCommands({
    // `now()` lets a second call in the same event append to the first one's list, which the drawn
    // `tasks` would still lack.
    addTask: (title: string) => updateTasks([...updateTasks.now(), draft + title]),
  })
  setTasks = updateTasks
  setDraft = updateDraft
  return <MembersProvider value={{ tasks, draft, ...commands }}>{screens}</MembersProvider>
}

beforeEach(() => {
  render(<App />, { wrapper: StrictMode })
  drawn = []
})
afterEach(cleanup)

it('draws only what takes the changed member, and never beside an older moment', () => {
  act(() => setTasks(['a']))
  expect(new Set(drawn)).toEqual(new Set(['1 above, 1 here']))
  drawn = []
  act(() => setDraft('x'))
  expect(new Set(drawn)).toEqual(new Set(['draft x']))
})

it('draws a row that picks an answer only when that answer changes', () => {
  const Row = memo(function Row({ title }: { title: string }) {
    drawn.push(`${title} ${usePart(({ draft }) => draft === title)}`)
    return null
  })
  const rows = [...'abc'].map(title => <Row key={title} title={title} />)
  const withDraft = (draft: string) => <MembersProvider value={{ ...members, draft }}>{rows}</MembersProvider>
  const { rerender } = render(withDraft('a'))
  drawn = []
  // `a` turns from true to false and `c` from false to true; `b` answers false both times and
  // stays out of the log.
  rerender(withDraft('c'))
  expect(drawn).toEqual(['a false', 'c true'])
})

it('counts a list that was picked anew as the same while it holds the same', () => {
  const Row = memo(function Row({ letter }: { letter: string }) {
    drawn.push(usePart(({ tasks }) => tasks.filter(task => task.startsWith(letter))).join())
    return null
  })
  const rows = [...'ab'].map(letter => <Row key={letter} letter={letter} />)
  const withTasks = (...tasks: string[]) => <MembersProvider value={{ ...members, tasks }}>{rows}</MembersProvider>
  const { rerender } = render(withTasks('a1', 'b1'))
  // Row `a` picks a new array that again holds just `a1`, so only `b` draws. At the next record
  // `a` becomes empty and `b` keeps its two.
  rerender(withTasks('a1', 'b1', 'b2'))
  rerender(withTasks('b1', 'b2'))
  expect(drawn).toEqual(['a1', 'b1', 'b1,b2', ''])
})

it('hears of a member that an answer has come to depend on only after the drawing', () => {
  const Row = memo(function Row() {
    drawn.push(`busy ${usePart(record => record.draft !== '' || record.tasks.length > 0)}`)
    return null
  })
  const row = <Row />
  const withMembers = (draft: string, tasks: string[]) => (
    <MembersProvider value={{ ...members, draft, tasks }}>{row}</MembersProvider>
  )
  const { rerender } = render(withMembers('a', ['one']))
  // The first drawing stopped at `draft` and never read `tasks`. Now the check reads it, still
  // gets true and draws nothing, but subscribes the row to `tasks`; else the next change would go
  // unheard.
  rerender(withMembers('', ['one']))
  rerender(withMembers('', []))
  expect(drawn).toEqual(['busy true', 'busy false'])
})

it('answers with the present value of a member that a screen takes only in an event', () => {
  const Screen = memo(function Screen() {
    members = useMembers()
    return null
  })
  const screen = <Screen />
  // Taken out beforehand: spreading `members` in `withDraft` would read `draft` through the
  // screen's own record and subscribe it too early.
  const { addTask } = members
  const withDraft = (draft: string) => <MembersProvider value={{ addTask, draft, tasks: [] }}>{screen}</MembersProvider>
  const { rerender } = render(withDraft('old'))
  rerender(withDraft('new'))
  expect(members.draft).toBe('new')
  rerender(withDraft('newer'))
  expect(members.draft).toBe('newer')
})

it('shows the present state after a remount', () => {
  act(() => setTasks(['a', 'b']))
  expect(screen.queryByText(/tasks/)).toBeNull()
  act(() => setTasks(['a', 'b', 'c']))
  expect(screen.getByText('3 tasks')).toBeTruthy()
  act(() => setTasks(['a']))
  expect(screen.getByText('1 tasks')).toBeTruthy()
})

it('lets two operations of one event see each other, with lasting functions and the latest closure', () => {
  const { addTask } = members
  act(() => setDraft('new '))
  act(() => {
    addTask('a')
    addTask('b')
  })
  expect(setTasks.now()).toEqual(['new a', 'new b'])
  expect(members.addTask).toBe(addTask)
})

it('lets quick presses in a calm screen count from the present state, which it has yet to draw', async () => {
  // Else React draws everything before it goes on.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false)
  const button = screen.getByRole('button')
  for (const draft of ['x', 'xx', 'xxx']) {
    button.click()
    // One microtask lets `App` draw the new draft, while the button's redraw is still waiting as a
    // transition. The next click makes `NextFrame` flush it before `onClick` runs; otherwise the
    // second press would give `x` again.
    await Promise.resolve()
    expect(setDraft.now()).toBe(draft)
  }
  vi.unstubAllGlobals()
})

it('throws outside its provider', () => {
  expect(() => render(<Draft />)).toThrow('Members is read outside its provider')
})

it('lets a hidden screen rest, and shows it the present moment when it is back', () => {
  const withRest = (isResting: boolean, draft: string) => (
    <MembersProvider value={{ ...members, draft }}>
      <Rest isResting={isResting} whileResting={{ draft: 'resting' }}>
        {screens}
      </Rest>
    </MembersProvider>
  )
  const { rerender } = render(withRest(false, 'a'))
  rerender(withRest(true, 'b'))
  // On starting to rest, the screen gets `whileResting` over the outer record, hence not `b`.
  // After that its box stays untouched, so `c` draws nothing and `d` arrives in a single drawing.
  expect(members.draft).toBe('resting')
  drawn = []
  rerender(withRest(true, 'c'))
  expect(drawn).toEqual([])
  rerender(withRest(false, 'd'))
  expect(drawn).toEqual(['draft d'])
})
