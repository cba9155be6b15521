// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { AppProvider, FeatureProvider, SyncProvider } from '../core/contexts'
import { fetchAhead } from '../core/fetchedScreen'
import { startTranslation } from '../core/translation'
import { Layer } from '../ui/Layer'
import { CardTitle } from '../views'
import { usePlanner } from './App'
import { Overlays, typedInOverlays } from './shown/overlays'

// The spy keeps the real Layer working and records its calls, which lets the first test count how
// often the form is drawn.
vi.mock('../ui/Layer', { spy: true })

/**
 * Created once, so each render of App passes the same element and React can skip Overlays unless a
 * context it reads has changed.
 */
const overlays = <Overlays />
/**
 * Gains an entry on each render of App, so its length counts renders. It is not emptied between
 * tests: index 0 belongs to the first test, and later ones take the last entry.
 */
const planners: ReturnType<typeof usePlanner>[] = []

function App({ shown = overlays }) {
  const planner = usePlanner()
  planners.push(planner)
  return (
    <AppProvider value={planner.app}>
      <SyncProvider value={planner.sync}>
        <FeatureProvider value={planner.feature}>{shown}</FeatureProvider>
      </SyncProvider>
    </AppProvider>
  )
}

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

it('draws neither the planner nor the form for a letter, but the form when the title sets a field', async () => {
  await Promise.all([startTranslation(), fetchAhead(typedInOverlays)])
  render(<App />)
  act(() => planners[0]?.app.openEditor({ title: '', date: '2026-03-11', startTime: '09:00' }))
  fireEvent.click(screen.getByRole('button', { name: /^Notes/ }))
  const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } })
  const drawn = () => ({ planner: planners.length, form: vi.mocked(Layer).mock.calls.length })
  // Counted after the form and its notes are open, so that only typing can raise the numbers.
  const before = drawn()

  type('Title', 'Tea')
  type('Notes', 'Green')
  expect(drawn()).toEqual(before)
  // The value from the first render still reaches the current draft, because now() reads it at the
  // time of the call.
  expect(planners[0]?.app.taskDraft.now().newTask).toMatchObject({ title: 'Tea', notes: 'Green' })

  // The time in the title moves the draft from 09:00 to 15:00, so the form has to draw again. The
  // pattern accepts a 24-hour or 12-hour label.
  type('Title', 'Tea at 3pm')
  expect(screen.getByRole('button', { name: /^Time, (15|3):00/ })).toBeTruthy()
  expect(drawn().form).toBeGreaterThan(before.form)
})

it('draws only the field for a letter in the title of a card', async () => {
  await startTranslation()
  const task = { id: 'tea', title: 'Tea', duration: 30, completed: false }
  const { container } = render(<App shown={<CardTitle task={task} />} />)
  act(() => planners.at(-1)?.app.startEditingTask(task))
  const before = planners.length
  const field = within(container).getByDisplayValue<HTMLInputElement>('Tea')
  fireEvent.change(field, { target: { value: 'Teas' } })
  // React would set a controlled field back to Tea if the change were not kept, so Teas shows that
  // the letter was taken without another render of App.
  expect([field.value, planners.length]).toEqual(['Teas', before])
})

it('offers again what was typed on a phone before a press on the cross', async () => {
  // Set before the render, so the planner sees a narrow window from the start.
  vi.stubGlobal('innerWidth', 390)
  await Promise.all([startTranslation(), fetchAhead(typedInOverlays)])
  render(<App />)
  const open = () => act(() => planners.at(-1)?.app.openNewTaskForm())
  const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
  // Looks the field up on every call, since closing and reopening the form can replace the
  // element.
  const title = () => screen.getByLabelText<HTMLInputElement>('Title')
  open()
  fireEvent.change(title(), { target: { value: 'Buy bread' } })
  press('Close')
  open()
  expect(title().value).toBe('Buy bread')
  // Close kept the draft, whereas Discard empties it and leaves the form open, so the title is
  // read without opening again.
  press('Discard')
  expect(title().value).toBe('')
})
