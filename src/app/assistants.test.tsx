// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startTranslation } from '../core/translation'
import { usePlanner } from './App'

// What the running planner answers to an assistant that a shell lets in.

type Answer = { id: number; ok: boolean; data?: Record<string, unknown>; error?: { code: string } }

const today = '2026-03-11'
/**
 * A key that was never written reads as an empty list, just like one that was emptied.
 */
const stored = (key: string) => JSON.parse(localStorage.getItem(`dar-adarave-${key}`) ?? '[]')
/**
 * Takes whole keys, unlike stored, which adds the prefix itself; the household's keys have another
 * prefix.
 */
const put = (texts: Record<string, unknown>) => {
  for (const [key, value] of Object.entries(texts)) localStorage.setItem(key, JSON.stringify(value))
}

const mcpPushMultiUser = vi.fn()
/**
 * Set while a planner is mounted and listens, undefined again once it has unsubscribed.
 */
let request: ((request: object) => void) | undefined
let answers: Answer[] = []

/**
 * Mounts the planner and returns the means to question it. The id of a request is the number of
 * answers so far, which is also the index its answer will have. This holds only while requests are
 * awaited one at a time.
 */
function open() {
  const { result, unmount } = renderHook(() => usePlanner())
  async function ask(method: string, params: object): Promise<Answer> {
    const id = answers.length
    await act(async () => {
      request?.({ id, method, params })
      // Waiting inside act lets the state changes that come with the answer be rendered before the
      // test goes on.
      await vi.waitFor(() => expect(answers).toHaveLength(id + 1))
    })
    return answers[id] as Answer
  }
  // A function, because result.current is replaced with each render and a copy would go stale.
  return { ask, unmount, planner: () => result.current }
}

beforeAll(startTranslation)
beforeEach(() => {
  // Only Date is faked; real timers go on running for whatever the planner or the wait schedules.
  // The time has no zone, so it is nine o'clock local time wherever the test runs.
  vi.useFakeTimers({ now: new Date(`${today}T09:00:00`), toFake: ['Date'] })
  localStorage.clear()
  answers = []
  vi.stubGlobal('DesktopShellBridge', {
    mcpPushMultiUser,
    mcpRespond: (answer: Answer) => answers.push(answer),
    onMcpRequest(listener: typeof request) {
      request = listener
      return () => {
        request = undefined
      }
    },
  })
})
// Unmounting comes first, so that effects being torn down still meet the stubbed bridge and the
// faked date.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('stores a change before it answers, stamped after every other, and as no step of undo', async () => {
  // Months ahead of the faked clock, as if written by a device whose clock runs fast. A stamp
  // taken from the clock alone would be older than this one.
  const ahead = '2027-01-01T00:00:00.000Z'
  put({ 'dar-adarave-unscheduled': [{ id: 'bank', title: 'Bank', lastModified: ahead }] })
  const { ask, planner, unmount } = open()
  const plan = { taskId: 'bank', date: today, startTime: '10:00' }
  expect(await ask('schedule_task', plan)).toMatchObject({ id: 0, ok: true, data: { block: { id: 'bank' } } })
  expect(await ask('set_completion', { taskId: 'bank', completed: true })).toMatchObject({ ok: true })
  expect(stored('tasks')).toMatchObject([{ id: 'bank', startTime: '10:00', completed: true }])
  // ISO stamps in UTC of equal length sort as text in the order of time, so a string comparison
  // will do.
  expect(stored('tasks')[0].lastModified > ahead).toBe(true)
  expect(stored('unscheduled')).toEqual([])
  expect(planner().app.tasks).toMatchObject([{ id: 'bank' }])
  expect(planner().app.newestUndoStep.now()).toBeUndefined()
  unmount()
  expect(request).toBeUndefined()
})

it('takes back what finds no room, and says so', async () => {
  put({ 'dar-adarave-goals': [{ id: 'old', title: 'Old', status: 'active' }] })
  const { ask, planner } = open()
  // Created while storage still takes writes, so that the undo further down has something to
  // remove.
  await ask('create_goal', { goalId: 'new', title: 'New' })
  const undo = { ops: [{ kind: 'remove_created_goal', goalId: 'new' }] }
  vi.spyOn(console, 'error').mockReturnValue()
  const real = localStorage
  // Reads and removals still reach the real storage; just setItem fails, as it does in a browser
  // whose quota is used up.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem() {
      throw new DOMException('Full', 'QuotaExceededError')
    },
  })
  const refused = { ok: false, error: { code: 'internal', message: expect.stringContaining('Nothing was changed') } }
  expect(await ask('create_task', { taskId: 'a', title: 'A' })).toMatchObject(refused)
  expect(await ask('undo_mcp_writes', undo)).toMatchObject(refused)
  // The state in memory must match the storage after a refusal: the task is gone again, and the
  // goal whose removal failed is back.
  expect(planner().app.unscheduledTasks).toEqual([])
  expect(planner().feature.goals.map(({ id }) => id)).toEqual(['old', 'new'])

  vi.stubGlobal('localStorage', real)
  // The same two requests with the same ids pass once there is room, so the refusals have left
  // nothing behind that blocks a second try.
  expect(await ask('create_task', { taskId: 'a', title: 'A' })).toMatchObject({ ok: true })
  expect(await ask('undo_mcp_writes', undo)).toMatchObject({ ok: true, data: { undone: 1 } })
  expect(stored('unscheduled')).toHaveLength(1)
  expect(stored('goals')).toMatchObject([{ id: 'old' }])
  // The removed goal leaves its id behind as deleted, while 'old', which the undo did not name, is
  // not listed.
  expect(Object.keys(stored('deleted-goal-ids'))).toEqual(['new'])
})

it("tells a household's user of their own frames, and by the clock of the request", async () => {
  const frame = (id: string) => ({
    id,
    label: id,
    start: '09:00',
    end: '12:00',
    days: [3],
    enabled: true,
    ownerSyncId: id,
  })
  // This user is ann. The call from 11:15 to 11:30 lies within her frame but is assigned to bo, so
  // it must not cut her free time.
  put({
    'tolvane-users': ['ann', 'bo'].map(id => ({ id, syncId: id, name: id })),
    'tolvane-multi-user-enabled': true,
    'tolvane-multi-user-config': { meUserSyncId: 'ann' },
    'dar-adarave-gtd-frames': [frame('ann'), frame('bo')],
    'dar-adarave-tasks': [
      { id: 'call', title: 'Call', date: today, startTime: '11:15', duration: 15, assignedUserSyncIds: ['bo'] },
    ],
  })
  const { ask } = open()
  expect(mcpPushMultiUser).toHaveBeenLastCalledWith(true)
  // Moved on after the planner was opened at 09:00. The slot below starts at 11:00, not at 09:00,
  // so the time is read when the request comes.
  vi.setSystemTime(new Date(`${today}T11:00:00`))
  const { data } = await ask('get_day', { date: today })
  expect(data?.frames).toMatchObject([{ label: 'ann', available_slots: [{ start: '11:00', end: '12:00' }] }])
})
