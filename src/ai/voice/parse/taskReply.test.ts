/*
 * Feeds replies of many forms to `normalizeAiTaskReply` and checks what is left of them. The first
 * group is about the outer shape: which ones are accepted, and what the error says of the rest.
 * The second is about single fields, where an unreadable value costs only itself unless the task
 * or edit can't do without it.
 */
import { describe, expect, it } from 'vitest'
import { normalizeAiTaskReply, VoiceParseShapeError } from './taskReply'

const today = '2026-03-11'
const read = (reply: unknown) => normalizeAiTaskReply(reply, today)
/**
 * One title is in lower case to show that it comes back capitalized.
 */
const [call, walk] = [{ title: 'call Ann' }, { title: 'Walk' }]
const done = { action: 'complete', taskMatch: 'report' }

describe('a reply', () => {
  it.each([
    ['a bare list', [call, 'x', walk], ['Call Ann', 'Walk'], 0],
    ['both lists', { newTasks: [call, { title: 7 }, null], edits: [done, { action: 'delete' }] }, ['Call Ann'], 1],
    ['a list that is none', { newTasks: 'none', edits: [done] }, [], 1],
    ['another name', { tasks: [walk], edits: 'none' }, ['Walk'], 0],
    ['a single task', call, ['Call Ann'], 0],
    ['a single edit', done, [], 1],
    ['nothing to do', { newTasks: [], edits: [] }, [], 0],
    ['a hundred tasks', Array(100).fill(walk), Array(100).fill('Walk'), 0],
  ])('may be %s', (_, reply, titles, editCount) => {
    // Entries that can't be read are dropped without failing the reply: 'x' and the title 7 make
    // no task, and a delete without `taskMatch` makes no edit.
    const { newTasks, edits } = read(reply)
    expect(newTasks.map(({ title }) => title)).toEqual(titles)
    expect(edits).toHaveLength(editCount)
  })

  it.each([
    [null, 'null'],
    ['Sure!', 'string'],
    [{}, 'empty object'],
    [{ edits: 'none' }, 'object with keys edits'],
    [{ a: 1, b: 1, c: 1, d: 1, e: 1, f: 1, g: 1, h: 1 }, 'object with keys a, b, c, d, e, f'],
  ])('that is no answer says what it was: %j', (reply, received) => {
    // Of the eight keys a to h the message names the first six.
    const message = `unexpected AI response shape: ${received}`
    expect(() => read(reply)).toThrow(
      expect.objectContaining({ name: 'VoiceParseShapeError', code: 'VOICE_PARSE_SHAPE', message, received }),
    )
    expect(() => read(reply)).toThrow(VoiceParseShapeError)
  })
})

describe('what can be read of a field', () => {
  // What a task holds where a field is missing or unreadable. Only the date depends on another
  // field: with the time 15:00 and no date it becomes today.
  const plain = { tags: [], date: null, time: null, duration: 30, priority: 0, deadline: null, notes: '' }
  it.each([
    [{}, {}],
    [
      { date: 'Friday', time: 'noon', duration: '45', priority: 'high', deadline: '2026-02-30', notes: 7, tags: 'x' },
      {},
    ],
    [{ date: null, time: null, duration: null, priority: null, tags: null, notes: null }, {}],
    [{ duration: -5, priority: 9, time: '24:00' }, {}],
    [
      { tags: ['#Work', 'two words', 'work', 3], date: '2026-03-13', time: '9:05', duration: 90, priority: 3 },
      { tags: ['work'], date: '2026-03-13', time: '09:05', duration: 90, priority: 3 },
    ],
    [{ time: '15:00' }, { date: today, time: '15:00' }],
  ])('is taken, %j', (fields, expected) => {
    // The whole task is compared, so a bad value that slipped through, such as the priority 9,
    // would show.
    expect(read([{ title: 'Walk', ...fields }]).newTasks).toEqual([{ title: 'Walk', ...plain, ...expected }])
  })

  it('says a tag once, and makes no task without a title', () => {
    const [task, ...others] = read([
      { title: ' call  Ann #Family', tags: ['family', 'phone'] },
      { title: ' ' },
    ]).newTasks
    // `family` is already written in the title, so it isn't repeated among the tags.
    expect(task).toMatchObject({ title: 'Call Ann #Family', tags: ['phone'] })
    expect(others).toEqual([])
  })

  it.each([
    [
      { action: 'move', date: '2026-03-13' },
      { date: '2026-03-13', time: null },
    ],
    [
      { action: 'move', date: 'Friday', time: '10:00' },
      { date: null, time: '10:00' },
    ],
    [{ action: 'move', date: 'Friday' }, null],
    [{ action: 'changeDuration', duration: '60' }, null],
    [{ action: 'rename', newTitle: ' ' }, null],
    [{ action: 'changePriority', priority: 0 }, { priority: 0 }],
    [{ action: 'addTag', tag: '#Home' }, { tag: 'home' }],
    [{ action: 'removeTag' }, null],
    [{ action: 'delete', taskMatch: ' ' }, null],
    [{ action: 'archive' }, { action: 'other', name: 'archive' }],
  ])('has to be enough for an edit, %j', (edit, expected) => {
    // `taskMatch` comes first so that a case can replace it, as the delete with a blank one does.
    const { edits } = read({ edits: [{ taskMatch: 'report', ...edit }] })
    // null stands for an edit that is dropped. The expected fields come last, so that 'other' can
    // replace the action 'archive'.
    expect(edits).toEqual(expected ? [{ action: edit.action, taskMatch: 'report', ...expected }] : [])
  })
})
