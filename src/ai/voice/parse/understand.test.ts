/*
 * Checks how `understand` makes tasks and edits of a sentence, with a stubbed `fetch` in place of
 * the model. `say` sets the lists, puts a fixed reply behind `fetch` and starts the reading, which
 * a test then awaits as `understood`. The lists are a variable of the module that `listsNow` reads
 * at each call, so a test can change them while the request is under way.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { Task, TaskLists } from '../../../tasks'
import { withAiDefaults } from '../../aiConfig'
import { understand } from './understand'
import '../../../../tests/english'

const standup: Task = { id: 's', title: 'Standup', date: '2099-03-11', startTime: '10:00' }
const fence: Task = { id: 'f', title: 'Paint the fence' }
let lists: TaskLists

/** `thinking`: what happens before the model has replied. */
function say(text: string, content: string, { enabled = true, thinking = () => {} } = {}) {
  lists = { tasks: [standup], unscheduledTasks: [fence], recycleBin: [], recurringTasks: [] }
  const ask = vi.fn(async (_address: string, _request: RequestInit) => {
    // Runs before the reply exists, so a change to `lists` made here is in place when the edits
    // are matched with tasks.
    thinking()
    return Response.json({ message: { content } })
  })
  vi.stubGlobal('fetch', ask)
  const planner = { listsNow: () => lists, isVisibleForUser: () => true }
  const aiConfig = withAiDefaults({ enabled, provider: 'ollama' })
  const { signal } = new AbortController()
  return { ask, understood: understand(text, { ...planner, aiConfig, calledOff: signal }) }
}
afterEach(() => void vi.unstubAllGlobals())

it('asks nobody while AI is off', async () => {
  const { ask, understood } = say('call Ann tomorrow', '', { enabled: false })
  expect(await understood).toMatchObject({ tasks: [{ title: 'Call Ann' }], edits: [] })
  expect(ask).not.toHaveBeenCalled()
})

it('finds the tasks that are meant as they are when the reply comes', async () => {
  const edits = [
    { action: 'move', taskMatch: 'standup', time: '11:00' },
    { action: 'move', taskMatch: 'fence', time: '15:00' },
  ]
  const thinking = () => {
    lists = { ...lists, tasks: [{ ...standup, notes: 'Typed since' }] }
  }
  const { ask, understood } = say(' later ', JSON.stringify({ newTasks: [], edits }), { thinking })
  // The fence has no date and its edit gives only a time, so a day is filled in. The clock isn't
  // fixed here, hence just the form is checked.
  const today = expect.stringMatching(/^\d{4}-\d\d-\d\d$/)
  expect((await understood).edits).toMatchObject([
    { date: null, time: '11:00', source: 'scheduled', resolvedTask: { notes: 'Typed since' } },
    { date: today, time: '15:00', source: 'inbox', resolvedTask: { id: 'f' } },
  ])
  // The body is JSON with the sentence quoted inside a string, so the quotes arrive escaped. The
  // blanks around ' later ' are gone.
  expect(ask.mock.calls[0]?.[1].body).toContain('\\"later\\"')
})

// The second reply lacks a closing brace, while the third has one and still isn't JSON: the
// expected messages differ accordingly.
it.each([
  ['I am sorry.', 'AI response did not contain valid JSON. Try again, or choose another model in Settings.'],
  ['{"newTasks": [', 'AI response did not contain valid JSON. Try again, or choose another model in Settings.'],
  ['{"newTasks": [}', 'Failed to parse AI JSON response. Try again, or choose another model in Settings.'],
])('reads a task by itself when the model replies %s', async (reply, error) => {
  expect(await say('call Ann', reply).understood).toMatchObject({ tasks: [{ title: 'Call Ann' }], edits: [], error })
})
