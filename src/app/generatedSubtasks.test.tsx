// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startTranslation } from '../core/translation'
import type { RecurringTask, Task, TaskId } from '../tasks'
import { usePlanner } from './App'

// What a model makes for a task that doesn't wait for it.

const report: Task = { id: 'report', title: 'Write the report', date: '2026-03-11', startTime: '09:00', duration: 30 }
/**
 * A daily series, whose single days go by ids such as "recurring-gym-2026-03-11".
 */
const gym: RecurringTask = {
  id: 'gym',
  title: 'Gym',
  startTime: '18:00',
  recurrence: { type: 'daily', startDate: '2026-03-04' },
}
const config = { enabled: true, provider: 'openai', apiKey: 'key' }
/**
 * The subtasks come as JSON text within the message. The second one has a duration that is not
 * taken over, while its title is.
 */
const reply = {
  choices: [{ message: { content: '{"subtasks": [{"title": "Begin"}, {"title": "End", "duration": 9999}]}' } }],
}

/**
 * One function for each request that was sent, which lets its reply arrive. Until it is called the
 * request hangs, and the test can move or delete the task meanwhile.
 */
let answers: (() => void)[]
const open = () => renderHook(() => usePlanner()).result
let planner: ReturnType<typeof open>

beforeAll(startTranslation)
beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([report]))
  localStorage.setItem('dar-adarave-recurring-tasks', JSON.stringify([gym]))
  localStorage.setItem('dar-adarave-ai-config', JSON.stringify(config))
  answers = []
  const fetch = () => new Promise(resolve => answers.push(() => resolve(Response.json(reply))))
  vi.stubGlobal('fetch', vi.fn(fetch))
  planner = open()
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Starts all requests in one go without waiting for their end, and returns once the first has been
 * sent.
 */
async function generate(...ids: TaskId[]) {
  act(() => ids.forEach(id => void planner.current.feature.generateAISubtasks(id)))
  await waitFor(() => expect(answers.length).toBeGreaterThan(0))
}
/**
 * Lets every reply in, then waits until no request is left open, so that its subtasks are in place
 * or dropped.
 */
async function answer() {
  act(() => answers.forEach(answer => void answer()))
  await waitFor(() => expect(planner.current.feature.subtaskRequests).toEqual({}))
}
const titles = (item?: { subtasks?: { title: string }[] }) => item?.subtasks?.map(({ title }) => title) ?? []

it('finds a task that has moved, and is taken back in one step', async () => {
  await generate('report')
  act(() => planner.current.app.moveToInbox('report'))
  await answer()
  expect(titles(planner.current.app.unscheduledTasks[0])).toEqual(['Begin', 'End'])
  expect(planner.current.app.unscheduledTasks[0]?.subtasks?.[1]).not.toHaveProperty('duration')
  // One step takes both subtasks away and leaves the task in the inbox: the move before it is a
  // step of its own.
  act(() => planner.current.app.performUndo())
  expect(titles(planner.current.app.unscheduledTasks[0])).toEqual([])
})

it('asks once for all days of a series', async () => {
  // Two days of one series lead to one request, and the subtasks go to the series itself.
  await generate('recurring-gym-2026-03-11', 'recurring-gym-2026-03-12')
  await answer()
  expect(answers).toHaveLength(1)
  expect(titles(planner.current.app.recurringTasks[0])).toEqual(['Begin', 'End'])
})

it('leaves no step of undo for a task that is gone', async () => {
  await generate('report')
  act(() => planner.current.app.moveToRecycleBin('report'))
  await answer()
  expect(titles(planner.current.app.recycleBin[0])).toEqual([])
  // The last step has to be the deletion. Had the late reply left one, this would undo that
  // instead, and the list of tasks would stay empty.
  act(() => planner.current.app.performUndo())
  expect(planner.current.app.tasks).toHaveLength(1)
})
