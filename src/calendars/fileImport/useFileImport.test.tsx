// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { type ChangeEvent, useEffect } from 'react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { useSharedState, type Watchable } from '../../core'
import type { Task } from '../../tasks'
import { useFileImport } from './useFileImport'

// Tasks and tombstones would otherwise pass from one test to the next, and the ids of deleted
// events decide which past events an import lets in.
beforeEach(() => localStorage.clear())

/**
 * No import brought this task, so it has to outlast each replacement and removal.
 */
const own: Task = { id: 'mine', title: 'Mine', date: '2026-03-10' }

/** As the planner does, with its stamps. A full store keeps what it has. */
function save(tasks: Task[]) {
  // These are the three fields that hasRoomForItems() leaves out when it measures what is stored.
  // Here they add 120 characters to a task that has none of them: 14 for the subtasks, 42 for the
  // date and 64 for the plan.
  const stamped = tasks.map(task => ({ ...task, subtasks: [], lastModified: new Date(), originalPlan: own }))
  try {
    localStorage.setItem('dar-adarave-tasks', JSON.stringify(stamped))
  } catch {}
}

function start(present: Task[] = [own], syncRetentionDays = 30) {
  const setSyncNotification = vi.fn()
  // The argument list of the latest pushUndo call serves as the step. Each call makes a new array,
  // so replaceItems() sees a step that differs from the one before. pushUndo is declared below,
  // which works because it is read only when now() is called.
  const newestUndoStep = { now: () => pushUndo.mock.lastCall } as unknown as Watchable<object | undefined>
  // Runs the change at once, as replaceItems() looks for the new step right afterwards.
  const pushUndo = vi.fn((change: () => void) => change())
  // Answers the key and the count, such as "sync.icalImportedCount 2", or the key alone where no
  // count is given.
  const t = ((key: string, { count = '' } = {}) => `${key} ${count}`.trim()) as unknown as TFunction
  const { result } = renderHook(() => {
    const [tasks, setTasks] = useSharedState(present)
    // The store follows the shown tasks only after a render, so a refused write leaves the two
    // different.
    useEffect(() => save(tasks), [tasks])
    const input = {
      setTasks,
      setSyncNotification,
      pushUndo,
      newestUndoStep,
      t,
      syncRetentionDays,
      completedTaskUids: new Set<string>(),
    }
    return { tasks, ...useFileImport(input) }
  })
  return {
    result,
    pushUndo,
    // A plain object is enough for the event, since the handler reads the files and sets the
    // value.
    choose(text: string, name = 'work.ics') {
      const target = { files: [new File([text], name)], value: name }
      act(() => result.current.handleFileUpload({ target } as unknown as ChangeEvent<HTMLInputElement>))
    },
    // Has to be awaited, because the file is read asynchronously and the tasks change after that.
    importIt: (asTaskCalendar = false) => act(() => result.current.processImportFile(asTaskCalendar)),
    titles: () => result.current.tasks.map(({ title }) => title),
    // The latest notice, or undefined before the first. An import that says nothing would leave
    // the older one here.
    told: () => setSyncNotification.mock.lastCall?.[0],
  }
}

const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10).replaceAll('-', '')
/**
 * The title is the UID too, so the same title on the same day in two files is the same event. The
 * default day lies ahead, where no retention setting leaves it out.
 */
const calendar = (titles: string[], day = inDays(3)) => {
  const events = titles.map(title => `BEGIN:VEVENT\nUID:${title}\nSUMMARY:${title}\nDTSTART:${day}T090000\nEND:VEVENT`)
  return ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR'].join('\n')
}
const tombstones = () => JSON.parse(localStorage.getItem('dar-adarave-deleted-task-ids') ?? '{}')

test('a newer file takes the place of the last of its kind, and of nothing else', async () => {
  const { choose, importIt, titles, told, result } = start()
  choose(calendar(['Lunch', 'Dinner']))
  await importIt()
  expect(told()).toMatchObject({ type: 'success', message: 'sync.icalImportedCount 2' })
  choose(calendar(['Tea']))
  await importIt(true)
  expect(titles()).toEqual(['Mine', 'Lunch', 'Dinner', 'Tea'])
  expect(tombstones()).toEqual({})

  // Looked up before the next import, after which it is no longer among the tasks.
  const dinner = result.current.tasks.find(({ title }) => title === 'Dinner')
  choose(calendar(['Lunch']))
  await importIt()
  // New items are appended after all that stays, hence "Tea" before "Lunch". "Lunch" is in both
  // files, so it gets no tombstone.
  expect(titles()).toEqual(['Mine', 'Tea', 'Lunch'])
  expect(Object.keys(tombstones())).toEqual([dinner?.id])

  // It has to win over its own deletion, on other devices too.
  choose(calendar(['Lunch', 'Dinner']))
  await importIt()
  const returned = result.current.tasks.find(({ title }) => title === 'Dinner')
  // Stamps are compared as text. A missing tombstone would make this false as well, so the
  // deletion must still be on record.
  expect(String(returned?.lastModified) > tombstones()[String(returned?.id)]).toBe(true)
})

// The cut of 20 characters takes the last line, the line break and "VEVENT", so the second text
// ends in "END:".
test.each([
  ['a web page', '<html>Sign in</html>'],
  ['half a calendar', calendar(['Lunch', 'Dinner']).slice(0, -20)],
])('%s changes nothing, and the question stays open', async (_, text) => {
  const { choose, importIt, titles, told, result } = start()
  choose(calendar(['Lunch']))
  await importIt()
  choose(text)
  await importIt()
  expect(titles()).toEqual(['Mine', 'Lunch'])
  expect(told()).toMatchObject({ type: 'error', message: 'settings.syncFailed' })
  expect(result.current.pendingImportFile).not.toBeNull()
})

test('a file for which the store has no room changes nothing, and the next task is still saved', async () => {
  // Refuses a single long text and keeps nothing of the others, so the shown tasks are what this
  // test can compare.
  const setItem = (_: string, text: string) => {
    if (text.length > 100_000) throw new DOMException('The store is full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem() {} })
  const { choose, importIt, titles, told } = start()
  choose(calendar(['Lunch']))
  await importIt()
  choose(calendar(Array.from({ length: 300 }, (_, index) => `Meeting ${index}`)))
  await importIt()
  expect(titles()).toEqual(['Mine', 'Lunch'])
  expect(told()).toMatchObject({ type: 'error' })
  vi.unstubAllGlobals()
})

/**
 * Puts the rule on a line before the summary, which "$&" brings back. Nine weekly dates from 1
 * January 2020 end on 26 February 2020.
 */
const series = (day: string) => calendar(['Choir'], day).replace('SUMMARY', 'RRULE:FREQ=WEEKLY;COUNT=9\n$&')

test.each([
  ['old events', 'icalTooOld', calendar(['Long ago'], '20200101')],
  ['a series that ended long ago', 'icalTooOld', series('20200101')],
  ['a series that ended long ago and has no UID', 'icalTooOld', series('20200101').replace(/UID.*\n/, '')],
  ['a series that begins in two years', 'icalTooEarly', series(inDays(730))],
])('a file of %s changes nothing, and the question stays open', async (_, reason, text) => {
  const { choose, importIt, titles, told, result } = start()
  // Both kinds are tried, as events are read with known ids and to-dos without. The second round
  // also shows that the first left "Lunch" alone.
  for (const asTaskCalendar of [false, true]) {
    choose(calendar([asTaskCalendar ? 'Tea' : 'Lunch']))
    await importIt(asTaskCalendar)
    choose(text)
    await importIt(asTaskCalendar)
    // The reader answers with a reason instead of items, and that reason becomes the end of the
    // message key.
    expect(told()).toMatchObject({ type: 'error', message: `sync.${reason}` })
    expect(result.current.pendingImportFile).not.toBeNull()
  }
  expect(titles()).toEqual(['Mine', 'Lunch', 'Tea'])
  expect(tombstones()).toEqual({})
})

test('a series that ended long ago is no matter of the settings where these keep all', async () => {
  // With 30 days the same series is called too old. With 0 no setting could bring it back, so the
  // reason is another.
  const { choose, importIt, told } = start([own], 0)
  choose(series('20200101'))
  await importIt()
  expect(told()).toMatchObject({ type: 'error', message: 'sync.icalSeriesOver' })
})

test('the notice tells what another file has taken away, and can take it back', async () => {
  const { choose, importIt, titles, told, pushUndo } = start()
  // The empty file at the end of a round clears that kind, so the next begins with "Mine" alone.
  for (const asTaskCalendar of [false, true]) {
    choose(calendar(['Lunch', 'Dinner']))
    await importIt(asTaskCalendar)
    choose(calendar(['Tea']))
    await importIt(asTaskCalendar)
    const step = pushUndo.mock.lastCall
    expect(told()).toMatchObject({ message: 'sync.icalImportedCount 1 · sync.icalRemovedCount 2', step })
    // A calendar without entries is still a valid file: it replaces the last one with nothing, and
    // the notice is "info" instead of "success".
    choose(calendar([]))
    await importIt(asTaskCalendar)
    expect(told()).toMatchObject({ type: 'info', message: 'sync.icalImportEmpty · sync.icalRemovedCount 1' })
  }
  expect(titles()).toEqual(['Mine'])
})

describe('over months', () => {
  afterEach(() => vi.useRealTimers())
  // Without fake timers this changes only the date, so that reading a file still runs in real
  // time.
  const on = (day: string) => vi.setSystemTime(`${day}T12:00:00Z`)
  // Drops the first and last line of the calendar, which leaves the five lines of one event for
  // fileOf() to join with others.
  const entry = (title: string, day: string) => calendar([title], day).split('\n').slice(1, -1)
  const fileOf = (...entries: string[][]) => ['BEGIN:VCALENDAR', ...entries.flat(), 'END:VCALENDAR'].join('\n')
  const lessons = [entry('March 5', '20260305'), entry('March 12', '20260312'), entry('June 25', '20260625')]
  const yearsAgo = entry('Years ago', '20200305')

  test('past lessons stay with a newer file, and return with the same one after they were removed', async () => {
    on('2026-03-11')
    const { choose, importIt, titles, result } = start()
    choose(fileOf(yearsAgo, ...lessons))
    await importIt()
    // "March 5" is six days old and within the 30 days. The event from 2020 is not, and no earlier
    // file brought it.
    expect(titles()).toEqual(['Mine', 'March 5', 'March 12', 'June 25'])

    on('2026-06-20')
    // One was called off, and one has been added to the past.
    choose(fileOf(yearsAgo, entry('March 19', '20260319'), ...lessons.slice(1), entry('July 2', '20260702')))
    await importIt()
    // "March 12" is past the 30 days but known, so it stays. "March 5" is missing from the file
    // and goes, and "March 19" is too old to come in as a new one.
    expect(titles()).toEqual(['Mine', 'March 12', 'June 25', 'July 2'])

    act(() => result.current.removeFileImportedEvents())
    choose(fileOf(yearsAgo, ...lessons))
    await importIt()
    // The removed ones are known by their tombstones. That of "March 5" dates from the second
    // import.
    expect(titles()).toEqual(['Mine', 'March 5', 'March 12', 'June 25'])
  })

  test('old to-dos go, as their ticks are forgotten', async () => {
    on('2026-03-11')
    const { choose, importIt, titles } = start()
    choose(fileOf(...lessons))
    await importIt(true)
    on('2026-06-20')
    choose(fileOf(...lessons))
    await importIt(true)
    // To-dos are read with no known ids, so in June the March ones fall out of the 30 days even
    // though they were present.
    expect(titles()).toEqual(['Mine', 'June 25'])
  })

  describe('in a store with little room', () => {
    // Kept before the stub takes its place, so that tests can read and write past the limit.
    const real = localStorage
    const length = () => Object.entries({ ...real }).reduce((sum, [key, text]) => sum + key.length + text.length, 0)
    // Read at each write, so a test can change it halfway.
    let room: number
    beforeEach(() => {
      room = 50_000
      vi.stubGlobal('localStorage', {
        getItem: (key: string) => real.getItem(key),
        removeItem: (key: string) => real.removeItem(key),
        setItem(key: string, text: string) {
          // An existing key grows by the difference of the texts. A new one counts its name too:
          // the fallback is negative, so subtracting it adds the length.
          const grown = length() + text.length - (real.getItem(key)?.length ?? -key.length)
          if (grown > room) throw new DOMException('Full', 'QuotaExceededError')
          real.setItem(key, text)
        },
      })
    })
    afterEach(() => vi.unstubAllGlobals())

    // 2,600 characters of text in each meeting let a few months fill the store.
    const invitation = `DESCRIPTION:${'Please bring the figures. '.repeat(100)}`
    // The month has to be a single digit, as the date puts a zero before it: 3 and "05" give
    // 20260305.
    const meetingsOf = (month: number) =>
      ['05', '12', '19', '26'].map(day => entry(`${month}/${day}`, `20260${month}${day}`).toSpliced(1, 0, invitation))
    const fileOfMonths = (...months: number[]) => fileOf(...months.flatMap(meetingsOf))
    const titlesOf = (...months: number[]) => ['Mine', ...(fileOfMonths(...months).match(/(?<=SUMMARY:).*/g) ?? [])]
    // What was really written, which can be less than what is shown.
    const storedTitles = () => JSON.parse(real.getItem('dar-adarave-tasks') ?? '[]').map(({ title }: Task) => title)

    test('a newer file takes old meetings away only when it needs their room', async () => {
      const { choose, importIt, told, result, pushUndo } = start()
      const importMonths = async (...months: number[]) => {
        // The day is the first of the last month given, so that month is still ahead and the
        // earlier ones grow old.
        on(`2026-0${months.at(-1)}-01`)
        choose(fileOfMonths(...months))
        await importIt()
        return told()
      }
      await importMonths(3)
      await importMonths(3, 4)
      expect(await importMonths(3, 4, 5)).toMatchObject({ message: 'sync.icalImportedCount 12' })
      const message = 'sync.icalImportedCount 8 · sync.icalRemovedCount 8'
      // All 16 do not fit, so the known ones are given up in steps. On 1 June the 30 days still
      // cover May, and March and April go.
      expect(await importMonths(3, 4, 5, 6)).toMatchObject({ message, step: pushUndo.mock.lastCall })
      expect(storedTitles()).toEqual(titlesOf(5, 6))
      // The first try includes the deleted March and April and finds no room. The second knows
      // only the present ones: four each of May, June and July.
      expect(await importMonths(3, 4, 5, 6, 7)).toMatchObject({ message: 'sync.icalImportedCount 12' })
      expect(storedTitles()).toEqual(titlesOf(5, 6, 7))

      // Not one character is left, so the deletions fit only when written together with the
      // shortened task list. Eight from before and twelve now make 20.
      room = length()
      act(() => result.current.removeFileImportedEvents())
      expect(told()).toMatchObject({ type: 'success', message: 'sync.icalRemovedCount 12' })
      expect([storedTitles(), Object.keys(tombstones()).length]).toEqual([['Mine'], 20])
    })

    const note = { text: 'Bring the figures', updatedAt: '2026-04-01T12:00:00Z' }
    // Each case gets the ids in file order and answers the notes to store. The moved one is filed
    // under an id whose last two characters became "04". Notes on all twelve ask for as much room
    // as no selection at all, so the last try, without known ids, decides.
    test.each<[string, (ids: string[]) => object | null, string[]]>([
      ['those with a note stay', ([id = '']) => ({ [id]: note }), ['3/05']],
      [
        'those with a note stay, also after they were moved',
        ([id = '']) => ({ [id.replace(/..$/, '04')]: note }),
        ['3/05'],
      ],
      ['all go where each has a note', ids => Object.fromEntries(ids.map(id => [id, note])), []],
      ['all go where no note can be read', () => null, []],
    ])('of the old meetings that need the room, %s', async (_, notesOn, staying) => {
      const { choose, importIt, result } = start()
      for (const months of [[3], [3, 4], [3, 4, 5]]) {
        on(`2026-0${months.at(-1)}-01`)
        choose(fileOfMonths(...months))
        await importIt()
      }
      // Skips the id of "Mine", so the first one left is that of "3/05".
      const [, ...ids] = result.current.tasks.map(({ id }) => String(id))
      // Written past the limit, though its length counts from then on.
      real.setItem('dar-adarave-event-notes', JSON.stringify(notesOn(ids)))
      on('2026-06-01')
      choose(fileOfMonths(3, 4, 5, 6))
      await importIt()
      expect(storedTitles()).toEqual(['Mine', ...staying, ...titlesOf(5, 6).slice(1)])
    })

    // For the second case, four deletions take 4 × 29 + 3 = 119 characters besides their ids,
    // which is more than the 100 left. The meetings themselves are as long as those they replace.
    test.each([
      ['more meetings than there is room for', [3, 4, 5, 6], 50_000],
      ['as many others, where their deletion has no room', [4], 100],
    ])('a file of %s changes nothing, and says why', async (_, months, left) => {
      on('2026-03-01')
      const { choose, importIt, titles, told } = start()
      choose(fileOfMonths(3))
      await importIt()
      room = length() + left
      choose(fileOfMonths(...months))
      await importIt()
      expect(told()).toMatchObject({ type: 'error', message: 'sync.icalNoRoom' })
      expect([titles(), storedTitles(), tombstones()]).toEqual([titlesOf(3), titlesOf(3), {}])
    })

    /** Imports March, leaves so much room, and imports another file. */
    async function importOther(text: string, left: number) {
      on('2026-03-01')
      const { choose, importIt, told } = start()
      choose(fileOfMonths(3))
      await importIt()
      // Measured after March is stored, so the number is what is free on top of it.
      room = length() + left
      choose(text)
      await importIt()
      return told()
    }

    test('as many others come where their deletion has just enough room', async () => {
      const message = 'sync.icalImportedCount 4 · sync.icalRemovedCount 4'
      expect(await importOther(fileOfMonths(4), 300)).toMatchObject({ message })
      expect(storedTitles()).toEqual(titlesOf(4))
    })

    test('shorter ones that "Undo" could not take away again stay out', async () => {
      // Two sentences less save 52 characters a meeting, 208 in all. With the 100 left, that
      // covers the four deletions but not the eight that are counted when the new ones must be
      // removable as well.
      const shorter = fileOfMonths(4).replaceAll(/(Please bring the figures\. ){2}$/gm, '')
      expect(await importOther(shorter, 100)).toMatchObject({ type: 'error', message: 'sync.icalNoRoom' })
      expect([storedTitles(), tombstones()]).toEqual([titlesOf(3), {}])
    })

    test('a newer file is stored, also when something else takes the room of the old meetings', async () => {
      // Once the deletions are written, the store has no room beyond its present content. The new
      // meetings go in along with the deletions, through storedWith(), and need not wait for a
      // later save().
      const write = localStorage.setItem
      localStorage.setItem = (key, text) => {
        write(key, text)
        if (key === 'dar-adarave-deleted-task-ids') room = length()
      }
      await importOther(fileOfMonths(4).replaceAll('Please bring the figures. ', 'Figures. '), 0)
      expect(storedTitles()).toEqual(titlesOf(4))
    })

    test('old meetings that are known are not called too old when they only lack room', async () => {
      on('2026-03-01')
      const { choose, importIt, told, result } = start()
      choose(fileOfMonths(3))
      await importIt()
      act(() => result.current.removeFileImportedEvents())
      on('2026-06-01')
      room = length() + 100
      choose(fileOfMonths(3))
      await importIt()
      // The first try knows the deleted ids and lacks room. The second knows none and is told that
      // the file is too old, which must not hide the real reason.
      expect(told()).toMatchObject({ message: 'sync.icalNoRoom' })
    })

    test('thousands of short ones are not called imported where they only fit without their stamps', async () => {
      const titles = Array.from({ length: 900 }, (_, index) => `Meeting ${index}`)
      // Titles repeat on three days, which makes 900 × 3 = 2,700 events.
      const days = [3, 4, 5].map(day => calendar(titles, inDays(day)).split('\n').slice(1, -1))
      async function importInto(characters: number) {
        // Each run starts anew, as the test calls this three times.
        real.clear()
        room = characters
        const { choose, importIt, told } = start()
        choose(fileOf(...days))
        await importIt()
        return told().message
      }
      expect(await importInto(5_000_000)).toBe('sync.icalImportedCount 2700')
      const needed = length()
      expect(await importInto(needed + 50_000)).toBe('sync.icalImportedCount 2700')
      expect(storedTitles()).toHaveLength(2701)
      // The stamps are reckoned at 116 × 2,700 = 313,200 characters, so the bare events would
      // still fit with 50,000 less. Without that reckoning the import would be reported and then
      // not saved.
      expect(await importInto(needed - 50_000)).toBe('sync.icalNoRoom')
    })

    test('meetings that "Undo" brought back without room for them are not called imported', async () => {
      on('2026-03-01')
      const { choose, importIt, told } = start()
      choose(fileOfMonths(3))
      await importIt()
      // The tasks stay on show but are gone from the store. All four ids are known, so only a look
      // at the stored records tells that they need room.
      real.removeItem('dar-adarave-tasks')
      room = length() + 100
      choose(fileOfMonths(3))
      await importIt()
      expect(told()).toMatchObject({ type: 'error', message: 'sync.icalNoRoom' })
    })
  })
})

test('what was called off or replaced while it was read is not imported', async () => {
  const { choose, titles, result } = start()
  choose(calendar(['Lunch']))
  // The import is started but not awaited, so the file is called off while it is being read. The
  // import then finds that the pending file is no longer its own.
  await act(async () => {
    const reading = result.current.processImportFile(false)
    result.current.cancelImport()
    await reading
  })
  choose(calendar(['Lunch']))
  await act(async () => {
    const reading = result.current.processImportFile(false)
    const target = { files: [new File([calendar(['Tea'])], 'tea.ics')], value: '' }
    result.current.handleFileUpload({ target } as unknown as ChangeEvent<HTMLInputElement>)
    await reading
  })
  expect(titles()).toEqual(['Mine'])
  // The overtaken import must not clear the newer file either.
  expect(result.current.pendingImportFile?.name).toBe('tea.ics')
})

test('imported events are removed together, and to-dos stay', async () => {
  const { choose, importIt, titles, told, result, pushUndo } = start()
  act(() => result.current.removeFileImportedEvents())
  // With nothing to remove there is neither a notice nor a step of undo.
  expect([told(), pushUndo.mock.calls.length]).toEqual([undefined, 0])
  choose(calendar(['Lunch']))
  await importIt()
  choose(calendar(['Tea']))
  await importIt(true)
  act(() => result.current.removeFileImportedEvents())
  expect(titles()).toEqual(['Mine', 'Tea'])
  expect(told()).toMatchObject({ type: 'success', message: 'sync.icalRemovedCount 1' })
  // Two imports and one removal, as the first attempt counts for nothing.
  expect(pushUndo).toHaveBeenCalledTimes(3)
})
