// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { markUndone } from '../../core'
import { nextFrame } from '../../platform/pageTime'
import { giveNewIds, type RecurringTask, type Task } from '../../tasks'
import { mergeRuzaRecordsById } from '../pickRecord'
import { editRuzaRecord, type RuzaRecord, reassessRuzaRecord } from '../records'
import type { RuzaWriteResult } from './recordController'
import { applyRuzaUndoStep, createRuzaUndoStep } from './undoStep'
import { useRuzaLedgerRecorder } from './useRuzaLedgerRecorder'

/**
 * The same instant as 09:12 UTC. Ids of Dos carry this text as it stands, offset included.
 */
const doneAt = '2026-03-11T10:12:00+01:00'
const plan = { date: '2026-03-11', startTime: '09:00', duration: 60 }
const report = { id: 'report', title: ' Report ', completed: false, ...plan } as Task
const thought = { id: 7, title: '', completed: false } as Task
/**
 * On 10 March the exception replaces title and start, so that day's Do shows All bins at 07:00,
 * while the duration of 10 still comes from the series.
 */
const bins = {
  id: 'bins',
  title: 'Bins',
  startTime: '08:00',
  duration: 10,
  recurrence: { type: 'daily', startDate: '2026-03-01' },
  exceptions: { '2026-03-10': { title: 'All bins', startTime: '07:00' } },
} as unknown as RecurringTask

const done = (task: Task, completedAt: string | null = doneAt): Task => ({ ...task, completed: true, completedAt })
const doneOn = (date: string, stamp?: string): RecurringTask => ({
  ...bins,
  completedDates: [date],
  completedDatesTimestamps: stamp ? { [date]: stamp } : {},
})

/** A planner whose ledger writes at once, or as the test says. */
function openRecorder(first: Partial<Parameters<typeof useRuzaLedgerRecorder>[0]> = {}) {
  const ledger = { records: [] as RuzaRecord[] }
  const recordRuza = vi.fn(async (records: RuzaRecord[], _replaced: RuzaRecord[]): Promise<RuzaWriteResult> => {
    ledger.records = mergeRuzaRecordsById(ledger.records, records)
    return { ok: true, value: ledger.records }
  })
  // Each draw builds on the input of the last one. A list that a change leaves out stays the same
  // array, which the recorder takes as unchanged.
  let input = {
    tasks: [report],
    unscheduledTasks: [thought],
    recurringTasks: [bins],
    dataLoaded: true,
    enabled: true,
    ruzaLoaded: true,
    ruzaWritable: true,
    readRuzaWorkingSet: () => ledger.records,
    recordRuza,
    applyRemoteRuza: async (records: RuzaRecord[]) => void ledger.records.push(...records),
    isRemoteApply: () => false,
    ...first,
  }
  const hook = renderHook(useRuzaLedgerRecorder, { initialProps: input })
  // Rerendering runs the recorder's effect before it returns, whereas its write waits for two
  // frames while the page is visible. Several calls in a row thus reach the recorder before
  // anything is written.
  function drawAtOnce(change: Partial<typeof input>) {
    input = { ...input, ...change }
    hook.rerender(input)
  }
  return {
    ledger,
    recordRuza,
    close: hook.unmount,
    drawAtOnce,
    async draw(change: Partial<typeof input>) {
      drawAtOnce(change)
      // The recorder lets two go by.
      await nextFrame()
      await nextFrame()
      // A timer fires after the promises that are ready by then, so the write and what follows it
      // have settled.
      await new Promise(resolve => setTimeout(resolve))
      return ledger.records.map(({ id, progress }) => [id, progress])
    },
  }
}

it('makes one Do of each completion, with the plan that the task had', async () => {
  const planner = openRecorder()
  await planner.draw({
    tasks: [done(report)],
    unscheduledTasks: [done(thought, '2026-03-11T09:12:00.123456Z')],
    recurringTasks: [doneOn('2026-03-10', '2026-03-11T09:00:00.000Z')],
  })
  // The id keeps the microseconds of the stamp, while createdAt is cut to milliseconds.
  expect(planner.ledger.records).toMatchObject([
    { id: 'do:7:2026-03-11T09:12:00.123456Z', title: 'Untitled', createdAt: '2026-03-11T09:12:00.123Z', taskId: 7 },
    {
      id: 'do:bins:2026-03-10:2026-03-11T09:00:00.000Z',
      title: 'All bins',
      date: '2026-03-10',
      planSnapshot: { date: '2026-03-10', startTime: '07:00', duration: 10 },
    },
    {
      id: `do:report:${doneAt}`,
      title: 'Report',
      source: 'completion',
      timing: 'untimed',
      createdAt: doneAt,
      updatedAt: doneAt,
      planSnapshot: plan,
    },
  ])
  expect(planner.ledger.records[0]?.planSnapshot).toBeNull()
  expect(planner.recordRuza).toHaveBeenCalledTimes(1)
})

it('leaves the Do of a task alone when open ones with its title pass their ids on', async () => {
  const pill = (id: string) => ({ ...report, id, title: 'Pill' })
  const planner = openRecorder({ tasks: ['first', 'second', 'third'].map(pill) })
  const made = await planner.draw({ tasks: [done(pill('first')), pill('second'), pill('third')] })
  expect(made).toEqual([[`do:first:${doneAt}`, 'completed']])
  // The ids move along: first becomes line, second becomes first, third becomes second. Compared
  // by id alone, first would look opened again and its Do would turn partial. The recorder avoids
  // that by giving its baseline the new ids in followIds.
  const tasks = [done({ ...pill('line'), title: 'Vitamins' }), pill('first'), pill('second')]
  const newIds = { first: 'line', second: 'first', third: 'second' }
  giveNewIds(
    Object.entries(newIds).map(([id, successor]) => ({ id, successor })),
    tasks,
  )
  expect(await planner.draw({ tasks })).toEqual(made)
})

it('goes on with the Do of a task that has got another id since', async () => {
  const planner = openRecorder()
  const id = `do:report:${doneAt}`
  // The old id in obsidianLegacyId links the task to what was known as report, so the Do keeps its
  // id instead of starting again as do:line.
  const renamed = { ...report, id: 'line', obsidianLegacyId: 'report' }
  expect(await planner.draw({ tasks: [done(renamed)] })).toEqual([[id, 'completed']])
  expect(await planner.draw({ tasks: [renamed] })).toEqual([[id, 'partial']])
  expect(await planner.draw({ tasks: [done(renamed)] })).toEqual([[id, 'completed']])
})

it('keeps one Do of a tick that another device has made, and that came by way of Todoist first', async () => {
  const planner = openRecorder()
  const task = { ...report, todoist: { accountId: '7', id: 'a' } }
  const heard = '2026-03-11T10:15:00+01:00'
  await planner.draw({ tasks: [task] })
  // The first completion carries the time at which it was heard of, 10:15, and the next drawing
  // brings the tick's own time, 10:12.
  expect(await planner.draw({ tasks: [done(task, heard)] })).toEqual([[`do:report:${heard}`, 'completed']])
  await planner.draw({ tasks: [done(task)] })
  // The Do with the later time stays in the ledger as deleted, so it has to be filtered out before
  // the ids are compared.
  const present = planner.ledger.records.filter(({ deleted }) => !deleted)
  expect(present.map(({ id }) => id)).toEqual([`do:report:${doneAt}`])
})

it('turns a Do partial with its task, and back when that very completion returns', async () => {
  const planner = openRecorder()
  const id = `do:report:${doneAt}`
  expect(await planner.draw({ tasks: [done(report)] })).toEqual([[id, 'completed']])
  expect(await planner.draw({ tasks: [report] })).toEqual([[id, 'partial']])
  expect(await planner.draw({ tasks: [done(report)] })).toEqual([[id, 'completed']])
  await planner.draw({ tasks: [report] })
  const again = '2026-03-11T11:00:00+01:00'
  const both = [
    [id, 'partial'],
    [`do:report:${again}`, 'completed'],
  ]
  expect(await planner.draw({ tasks: [done(report, again)] })).toEqual(both)
  // The first one is history now.
  await planner.draw({ tasks: [report] })
  // The old stamp returning neither completes the first Do again nor adds a third one.
  expect(await planner.draw({ tasks: [done(report)] })).toEqual(both.map(([id]) => [id, 'partial']))
})

it('turns a Do back with its task also after an edit of the Do that was undone', async () => {
  const planner = openRecorder()
  await planner.draw({ tasks: [done(report)] })
  await planner.draw({ tasks: [report] })
  const [partial] = planner.ledger.records as [RuzaRecord]
  const later = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString()
  const interval = { timing: 'timed', startTime: '09:00', endDate: '2026-03-11', endTime: '10:00' } as const
  const edited = editRuzaRecord(partial, interval, later(1))
  // Gives back the content of `partial` with a newer updatedAt. The recorder must still know it as
  // its own Do, so it can't go by the stamp alone.
  const undone = applyRuzaUndoStep(
    createRuzaUndoStep(partial, edited),
    'undo',
    [edited],
    new Date(later(2)),
    () => false,
  )
  if (!('record' in undone)) throw new Error('The edit can not be undone')
  planner.ledger.records = [undone.record]
  expect(await planner.draw({ tasks: [done(report)] })).toEqual([[`do:report:${doneAt}`, 'completed']])
})

it('takes away what an undone tick has made, brings it back, and leaves alone what was edited', async () => {
  const planner = openRecorder()
  const ticked = [done(report)]
  const undone = () => {
    const tasks = [report]
    // The mark belongs to the array, so each undo needs a list of its own that is not in the
    // recorder's baseline yet.
    markUndone(tasks)
    return { tasks }
  }
  const isThere = () => planner.ledger.records.map(({ deleted, progress }) => !deleted && progress)
  await planner.draw({ tasks: ticked })
  await planner.draw(undone())
  // An undo deletes the Do; opening the task by hand would leave it partial.
  expect(isThere()).toEqual([false])
  await planner.draw({ tasks: [...ticked] })
  expect(isThere()).toEqual(['completed'])
  // Another window may see the open task first.
  const [record] = planner.ledger.records as [RuzaRecord]
  // Stands for a window that made the Do partial without knowing of the undo. The undo still
  // deletes it, as its content was not edited.
  planner.ledger.records = [reassessRuzaRecord(record, 'partial', new Date(Date.now() + 1000).toISOString())]
  await planner.draw(undone())
  expect(isThere()).toEqual([false])

  await planner.draw({ tasks: [...ticked] })
  const [again] = planner.ledger.records as [RuzaRecord]
  const interval = { timing: 'timed', startTime: '09:00', endDate: '2026-03-11', endTime: '10:00' } as const
  // With a time interval added by an edit, the Do is more than what the tick made, so undo turns
  // it partial instead of deleting it.
  planner.ledger.records = [editRuzaRecord(again, interval, new Date(Date.now() + 9000).toISOString())]
  await planner.draw(undone())
  expect(isThere()).toEqual(['partial'])
})

it('knows the day of a series again that an undo has stamped anew', async () => {
  const planner = openRecorder()
  const [first, second] = ['2026-03-11T09:00:00.000Z', '2026-03-11T09:05:00.000Z']
  const id = `do:bins:2026-03-11:${first}`
  await planner.draw({ recurringTasks: [doneOn('2026-03-11', first)] })
  expect(await planner.draw({ recurringTasks: [bins] })).toEqual([[id, 'partial']])
  // Maps day and new stamp to the earlier stamp, so 09:05 leads back to the Do of 09:00 and no
  // second one is made.
  const returned = { ...doneOn('2026-03-11', second), returnedCompletions: { [`2026-03-11:${second}`]: first } }
  expect(await planner.draw({ recurringTasks: [returned] })).toEqual([[id, 'completed']])
})

// The first object is the state in which the task is ticked, the second what changes afterwards;
// the lists stay the same then. A completion waits for a ledger that has yet to be read, but is
// dropped when recording is off or the ledger is read-only. What is in the first lists after
// loading counts as history.
it.each([
  ['that was made while the record is off', { enabled: false }, { enabled: true }, 0],
  ['that was made while the ledger is read-only', { ruzaWritable: false }, { ruzaWritable: true }, 0],
  ['that was made before the ledger was read', { ruzaLoaded: false }, { ruzaLoaded: true }, 1],
  ['that a sync brings', { isRemoteApply: () => true }, { isRemoteApply: () => false }, 1],
  ['that the store already held', { dataLoaded: false, tasks: [] }, { dataLoaded: true }, 0],
])('a completion %s: %j, %j: %i Dos', async (_, before, after, count) => {
  const planner = openRecorder(before)
  await planner.draw({ tasks: [done(report)] })
  await planner.draw(after)
  expect(planner.ledger.records).toHaveLength(count)
})

it('passes by what can be no Do, without losing the rest', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const planner = openRecorder()
  // Completed under an id that the recorder has not seen open, so there is no change to record.
  const known = { ...done(report), id: 'known' }
  const change = { tasks: [done(report, null), known], unscheduledTasks: [done(thought)] }
  expect(await planner.draw({ ...change, recurringTasks: [doneOn('2026-03-11')] })).toEqual([
    [`do:7:${doneAt}`, 'completed'],
  ])
  expect(warn).toHaveBeenCalledWith('[ruza] completion not recorded:', 'do:bins:2026-03-11', 'No time of completion')
})

it('builds on what another window has written meanwhile', async () => {
  const planner = openRecorder()
  await planner.draw({ tasks: [done(report)] })
  const [completion] = planner.ledger.records
  if (!completion) throw new Error('Nothing was recorded')
  const interval = { timing: 'timed', startTime: '09:00', endDate: '2026-03-11', endTime: '10:00' } as const
  // Refuses once, after putting an edited copy in the ledger. The recorder then reads the ledger
  // again and builds its partial Do on that copy, which is why the interval survives.
  planner.recordRuza.mockImplementationOnce(async () => {
    planner.ledger.records = [editRuzaRecord(completion, interval, '2026-03-11T10:00:00Z')]
    return { ok: false, error: 'recordChanged' }
  })
  await planner.draw({ tasks: [report] })
  expect(planner.ledger.records).toMatchObject([{ ...interval, progress: 'partial' }])
})

it('records after a write what was ticked during it', async () => {
  const planner = openRecorder()
  let finish = (_: RuzaWriteResult) => {}
  planner.recordRuza.mockImplementationOnce(() => new Promise(resolve => (finish = resolve)))
  await planner.draw({ tasks: [done(report)] })
  await planner.draw({ unscheduledTasks: [done(thought)] })
  expect(planner.recordRuza).toHaveBeenCalledTimes(1)
  // A held write counts as taken and is not repeated. This mock stored nothing, so the result
  // shows just the Do of the second tick.
  finish({ ok: false, error: 'full', held: true })
  expect(await planner.draw({})).toEqual([[`do:7:${doneAt}`, 'completed']])
})

it.each([
  ['before the ledger was read', false],
  ['during a write', true],
])('tells two completions apart, and knows a new task, %s', async (_, ruzaLoaded) => {
  const planner = openRecorder({ ruzaLoaded })
  let finish = (_: RuzaWriteResult) => {}
  if (ruzaLoaded) planner.recordRuza.mockImplementationOnce(() => new Promise(resolve => (finish = resolve)))
  await planner.draw({ unscheduledTasks: [done(thought)] })
  // The recorder goes on only when the test awaits, so the four drawings below still fall within
  // the write. With the ledger unread, this call does nothing.
  finish({ ok: true, value: [] })
  const again = '2026-03-11T11:00:00+01:00'
  const quick = { ...report, id: 'quick' }
  // Ticked at 10:12, opened, ticked at 11:00, then joined by an open task. The first and the last
  // state alone would show one completion, so each change has to be kept as a step.
  for (const tasks of [[done(report)], [report], [done(report, again)], [done(report, again), quick]])
    planner.drawAtOnce({ tasks })
  const dos = await planner.draw({ tasks: [done(report, again), done(quick)], ruzaLoaded: true })
  // The Do of `thought` reaches the ledger in one case and not in the other, so it may be there
  // besides.
  expect(dos).toEqual(
    expect.arrayContaining([
      [`do:quick:${doneAt}`, 'completed'],
      [`do:report:${doneAt}`, 'partial'],
      [`do:report:${again}`, 'completed'],
    ]),
  )
})

it('makes one Do of a tick after which the page is hidden at once', async () => {
  const planner = openRecorder()
  planner.drawAtOnce({ tasks: [done(report)] })
  // Comes before the two frames have passed, so the ledger has to be written within the event;
  // nothing is awaited before the check.
  window.dispatchEvent(new Event('pagehide'))
  const id = `do:report:${doneAt}`
  expect(planner.ledger.records.map(({ id }) => id)).toEqual([id])
  // The write that was waiting for its frames now runs for the same step and must not make a
  // second Do.
  expect(await planner.draw({})).toEqual([[id, 'completed']])
  planner.drawAtOnce({ tasks: [report] })
  window.dispatchEvent(new Event('pagehide'))
  expect(await planner.draw({})).toEqual([[id, 'partial']])
  expect(await planner.draw({ tasks: [done(report)] })).toEqual([[id, 'completed']])
})

it('records at once what is done in a hidden page, which may end without a word', () => {
  const planner = openRecorder()
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  planner.drawAtOnce({ tasks: [done(report)] })
  // In a hidden page the recorder skips the frames and calls recordRuza in the same run, so the Do
  // is there without an await.
  expect(planner.ledger.records).toMatchObject([{ id: `do:report:${doneAt}`, progress: 'completed' }])
  visibility.mockRestore()
})

it('lets the ledger keep what waits for it when the page ends', async () => {
  const planner = openRecorder({ ruzaLoaded: false, readRuzaWorkingSet: () => undefined })
  await planner.draw({ tasks: [done(report)], unscheduledTasks: [done(thought)] })
  await planner.draw({ tasks: [report] })
  expect(planner.ledger.records).toEqual([])
  planner.close()
  // The mock has appended both copies of the report Do, first completed and then partial; merging
  // by id leaves the partial one.
  expect(mergeRuzaRecordsById(planner.ledger.records, [])).toMatchObject([
    { id: `do:7:${doneAt}`, progress: 'completed' },
    { id: `do:report:${doneAt}`, progress: 'partial' },
  ])
})
