// @vitest-environment happy-dom
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import i18n, { type TFunction } from 'i18next'
import type { ChangeEvent } from 'react'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { useWatched } from '../core'
import { addDays, toDateKey } from '../lib/civilDate'
import type { NewTask } from './quickEntry/draft'
import { useNewTaskForm } from './useNewTaskForm'
import { useSuggestionList } from './useSuggestionList'

/**
 * Both tags begin with "g", so that "#g" offers two entries and ArrowDown has a second one to go
 * to. The `t` gives back its key, so no translations need to be loaded.
 */
const input = {
  allTags: ['garden', 'groceries'],
  noteNames: [],
  t: ((key: string) => key) as unknown as TFunction,
  language: 'en',
  use24HourClock: true,
}

/**
 * Wires the two hooks to a real field. The `<output>` has the role "status" and is there only
 * while there is a `context`, so finding that role, or not, tells whether the list is open.
 */
function Form() {
  const list = useSuggestionList(input)
  const form = useNewTaskForm(list)
  const { context, suggestions, selectedIndex } = useWatched(list.suggestionList)
  return (
    <>
      <div data-suggestion-area>
        <input
          ref={form.newTaskInputRef}
          value={useWatched(form.taskDraft).newTask.title}
          onChange={form.handleNewTaskInputChange}
          onKeyDown={form.handleNewTaskInputKeyDown}
        />
        {context && <output>{suggestions[selectedIndex]?.display}</output>}
      </div>
      <p>Outside</p>
    </>
  )
}

it('completes a tag by keys, but not those of an input method, and closes at a press outside', async () => {
  render(<Form />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  fireEvent.change(field, { target: { value: 'Buy #g' } })
  fireEvent.keyDown(field, { key: 'ArrowDown' })
  expect(screen.getByRole('status').textContent).toBe('groceries')
  // While an input method is composing, Tab belongs to it. The title must stay as it is and the
  // list must stay open for the real Tab that follows.
  fireEvent.keyDown(field, { key: 'Tab', isComposing: true })
  expect(field.value).toBe('Buy #g')
  await act(async () => void fireEvent.keyDown(field, { key: 'Tab' }))
  // "Buy #groceries " has 15 characters with its closing space, so the caret stands behind the
  // completed tag and typing can go on in the same field.
  expect([field.value, field.selectionStart, document.activeElement]).toEqual(['Buy #groceries ', 15, field])
  expect(screen.queryByRole('status')).toBeNull()

  fireEvent.change(field, { target: { value: 'Buy #groceries @fri' } })
  // This press lands inside `data-suggestion-area` and so leaves the list open. The press on
  // "Outside" below is the one that closes it.
  fireEvent.pointerDown(field)
  expect(screen.getByRole('status').textContent).toBe('Friday')
  fireEvent.pointerDown(screen.getByText('Outside'))
  expect(screen.queryByRole('status')).toBeNull()
})

it('reads what was typed before its language was here, but nothing with which the form has opened', async () => {
  i18n.resolvedLanguage = 'de'
  // The i18next instance is shared by the whole module, so a language left at "de" would reach the
  // tests below.
  onTestFinished(() => {
    i18n.resolvedLanguage = undefined
  })
  const title = 'Zahnarzt morgen um 15 Uhr'
  const date = '2026-03-14'
  // Two separate forms with the same title: one gets it at opening, the other by a change. The
  // results are taken once, and later state is read through `taskDraft.now()`.
  const [opened, typed] = [0, 1].map(() => renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current)
  act(() => opened?.openEditor({ title, date }))
  act(() => typed?.openEditor({ title: '', date }))
  // A change makes the draft's memory differ from `emptyMemory`, which is how the hook tells a
  // typed title from one the form opened with. Only the typed one is read again when the German
  // reader arrives.
  act(() => typed?.setNewTask(task => ({ ...task, title })))
  // The reader is fetched asynchronously, so "um 15 Uhr" becomes 15:00 some time after the typing.
  await waitFor(() => expect(typed?.taskDraft.now().newTask.startTime).toBe('15:00'))
  expect(opened?.taskDraft.now().newTask).toMatchObject({ title, date, nlChips: [] })
})

it('leaves out a piece of the title that was rejected, also after a slip has closed the form', () => {
  const form = renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current
  const task = () => form.taskDraft.now().newTask
  const opened = { title: '', date: '2026-03-14', startTime: '11:00' }
  act(() => form.openEditor(opened))
  act(() => form.setNewTask(before => ({ ...before, title: 'Dinner at 7:30pm' })))
  expect(task().startTime).toBe('19:30')
  // Dismissing the chip takes back what its words had set, so the hour returns from 19:30 to the
  // 11:00 of the opening.
  act(() => task().nlChips?.forEach(form.dismissNlChip))
  act(form.leaveEditor)
  // The dismissed pieces are kept with the title and handed to the "open" action before the title
  // is read again. Without them "7:30pm" would set 19:30 once more.
  act(() => form.openEditor(opened))
  expect(task()).toMatchObject({ title: 'Dinner at 7:30pm', startTime: '11:00', nlChips: [] })
})

describe('a new task whose form was closed', () => {
  // What one test leaves typed must not come back in the form of the next.
  beforeEach(() => sessionStorage.clear())

  const opened: NewTask = { title: '', date: '2026-03-14', startTime: '11:00', duration: 30, isAllDay: false }
  // Differs from `opened` in each of its fields, so an assertion shows whether a value came from
  // the opening or from the earlier plan.
  const plan = { date: '2026-03-19', startTime: '19:00', duration: 90 }
  // Mounts one form and opens it at once, so that each test begins with an open, empty form.
  // `task` reads the current draft at each call, not the one of the first render.
  const openForm = () => {
    const form = renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current
    const open = (newTask: NewTask) => act(() => form.openEditor(newTask))
    const change = (fields: Partial<NewTask>) => act(() => form.setNewTask(task => ({ ...task, ...fields })))
    open(opened)
    return { form, open, change, task: () => form.taskDraft.now().newTask }
  }

  // The columns are the name, what differs at the second opening, and what must survive of `plan`.
  // The later one wins in the expectation: in the second row the pressed 14:00 and its day stand,
  // and only the 90 minutes come from the plan.
  it.each<[string, Partial<NewTask>, Partial<NewTask>]>([
    ['whole on the same day', {}, plan],
    [
      'without its day and hour where another free hour was pressed',
      { startTime: '14:00', isPlaced: true },
      { duration: 90 },
    ],
    ['as words on another day', { date: '2026-03-15' }, {}],
    ['as words on the whole day', { isAllDay: true }, {}],
    ['as words in the inbox', { openInInbox: true }, {}],
  ])('comes back %s', (_, place, kept) => {
    const { form, open, change, task } = openForm()
    change({ title: 'Parents evening' })
    change(plan)
    act(form.leaveEditor)
    open({ ...opened, ...place })
    expect(task()).toMatchObject({ ...opened, ...place, ...kept, title: 'Parents evening' })
  })

  it('comes back with its deadline in the inbox, whichever day is shown by then', () => {
    const { form, open, task } = openForm()
    const inInbox = { ...opened, openInInbox: true, deadline: null }
    // With `isUnsaved` the form doesn't look for earlier words, so "Soup" is taken as given.
    act(() => form.openEditor({ ...inInbox, title: 'Soup' }, { isUnsaved: true }))
    act(() => form.setNewTask(before => ({ ...before, deadline: '2026-03-19' })))
    act(form.leaveEditor)
    // The date differs from that of the first opening. For a planned task that would cost it its
    // day, but a deadline in the inbox doesn't depend on the day shown.
    open({ ...inInbox, date: '2026-03-15' })
    expect(task()).toMatchObject({ title: 'Soup', deadline: '2026-03-19' })
  })

  it('comes back with its rule, its project and its people, and with no rule in another free hour', () => {
    const { form, open, change, task } = openForm()
    const others = { projectId: 'club', assignedUserSyncIds: ['anna'] }
    const recurrence: NewTask['recurrence'] = { type: 'weekly', daysOfWeek: [4] }
    change({ title: 'Training' })
    change({ ...plan, ...others, recurrence })
    act(form.leaveEditor)
    open(opened)
    expect(task()).toMatchObject({ ...plan, ...others, recurrence })
    act(form.leaveEditor)
    // A pressed free hour settles day and hour, so the rule that belonged to the earlier plan
    // goes, while the project stays.
    open({ ...opened, startTime: '14:00', isPlaced: true })
    expect(task()).toMatchObject({ date: opened.date, startTime: '14:00', projectId: 'club' })
    expect(task().recurrence).toBeUndefined()
  })

  it('comes back as words after a no, and not at all without any', () => {
    const { form, open, change, task } = openForm()
    // A plan without a title isn't worth keeping, so the next opening shows just what it was
    // given.
    change(plan)
    act(form.leaveEditor)
    open(opened)
    expect(task()).toMatchObject(opened)
    change({ title: 'Parents evening', ...plan })
    act(form.callOffEditor)
    open(opened)
    expect(task()).toMatchObject({ ...opened, title: 'Parents evening' })
  })

  it('has the hour that was chosen, and a day that still goes with the word for it', () => {
    const { form, open, change, task } = openForm()
    // The real clock runs in this test, so the expected day is computed from it.
    const tomorrow = addDays(toDateKey(new Date()), 1)
    change({ title: 'Dentist tomorrow 3pm' })
    // A chosen hour wins over the "3pm" of the title. On reopening, `openWith` applies the chosen
    // fields again after the title has been read, otherwise 15:00 would come back.
    change({ startTime: '16:00' })
    act(form.leaveEditor)
    open(opened)
    expect(task()).toMatchObject({ date: tomorrow, startTime: '16:00' })
    // The day came from the word "tomorrow" and leaves with it, back to 14 March. The hour was
    // chosen by hand and stays at 16:00.
    change({ title: 'Dentist' })
    expect(task()).toMatchObject({ date: opened.date, startTime: '16:00' })
  })

  it('is still on the day of a notation, which means nothing in the inbox', () => {
    const { form, open, task } = openForm()
    const title = 'Call mum @friday'
    const target = Object.assign(document.createElement('input'), { value: title })
    act(() => form.handleNewTaskInputChange({ target } as ChangeEvent<HTMLInputElement>))
    const { date } = task()
    // 14 March 2026 is a Saturday, so whichever Friday the real clock leads to, it is another day.
    expect(date).not.toBe(opened.date)
    // A no drops a chosen day, but this one belongs to the words: `openWith` reads the kept
    // fragment again.
    act(form.callOffEditor)
    open(opened)
    expect(task()).toMatchObject({ title, date, nlFragments: ['@friday'] })
    act(form.leaveEditor)
    open({ ...opened, openInInbox: true })
    expect(task()).toMatchObject({ title, date: opened.date, nlFragments: [] })
  })

  it('keeps the hour of an inbox task whose own form is saved meanwhile', () => {
    const { form, open, change, task } = openForm()
    const scheduling = { ...opened, title: 'Repair the bicycle', schedulingFromInboxId: 'bicycle' }
    open(scheduling)
    change({ startTime: '19:00' })
    act(form.leaveEditor)
    const editing = { id: 'bicycle', title: 'Repair the bicycle' }
    // The same task id is now used for editing, not for scheduling. The 11:00 below shows that the
    // hour kept for scheduling doesn't leak into this form.
    act(() => form.openEditor({ ...opened, title: editing.title, openInInbox: true }, { editing }))
    expect(task().startTime).toBe('11:00')
    // Closing after a save forgets what was typed in the edit form. It must not take along what is
    // kept for scheduling the same task.
    act(form.closeEditor)
    open(scheduling)
    expect(task().startTime).toBe('19:00')
  })

  it('comes back after another task was opened over it', () => {
    const { open, change, task } = openForm()
    change({ title: 'Parents evening' })
    // Nothing closes the first form here. `openEditor` itself keeps what is in an open form before
    // it replaces it.
    open({ ...opened, title: 'Follow up: Lunch' })
    // The follow-up was opened but never changed, so it doesn't come before the earlier title.
    open(opened)
    expect(task().title).toBe('Parents evening')
  })

  it('begins at the free hour that was pressed for it', () => {
    const { form, open, change, task } = openForm()
    // The hour comes with the opening and isn't changed in the form, yet it is kept, because the
    // slot was pressed for this task.
    open({ ...opened, startTime: '14:00', isPlaced: true })
    change({ title: 'Parents evening' })
    act(form.leaveEditor)
    open(opened)
    expect(task().startTime).toBe('14:00')
  })

  it('has its day again after a look in the inbox, but not under another title', () => {
    const { form, open, change, task } = openForm()
    // Opens the form in the inbox, calls it off and opens it on the day again. Without a new title
    // the no must not cost the earlier plan; with one, the plan belongs to a title that is gone.
    const look = (title?: string) => {
      open({ ...opened, openInInbox: true })
      if (title) change({ title })
      act(form.callOffEditor)
      open(opened)
    }
    change({ title: 'Parents evening' })
    change(plan)
    act(form.leaveEditor)
    look()
    expect(task()).toMatchObject({ ...plan, title: 'Parents evening' })
    act(form.leaveEditor)
    look('Water the plants')
    expect(task()).toMatchObject({ ...opened, title: 'Water the plants' })
  })

  it('goes whole, with its title, where an inbox task gets its day', () => {
    const { form, open, change, task } = openForm()
    const scheduling = { ...opened, title: 'Repair the bicycle', schedulingFromInboxId: 'bicycle' }
    open(scheduling)
    change({ title: 'Repair both bicycles' })
    act(form.leaveEditor)
    open(scheduling)
    change({ title: 'Repair all bicycles' })
    // With a `schedulingFromInboxId` nothing is carried over by `dropLeftOver`, so both typed
    // titles go and the form opens with the title of the inbox task.
    act(form.dropLeftOver)
    expect(task().title).toBe('Repair the bicycle')
  })

  it('gives way to another title, which has its people and nothing else, and goes whole without one', () => {
    const { form, open, change, task } = openForm()
    const earlier = { notes: 'Ben likes red', subtasks: [{ id: 'paper', title: 'Buy paper', completed: false }] }
    const people = { assignedUserSyncIds: ['anna'] }
    change({ title: 'Wrap the gift', ...earlier, ...people, ...plan, recurrence: { type: 'daily' } })
    act(form.leaveEditor)
    // A second title is left while the first is still kept, so that two wait at once. The gift is
    // offered first below, although the lunch was left later.
    open({ ...opened, title: 'Follow up: Lunch', notes: 'With Tom' })
    change({ title: 'Pay for lunch' })
    act(form.leaveEditor)

    open(opened)
    expect(task()).toMatchObject({ title: 'Wrap the gift', ...earlier })
    // Written over the gift: a new title, a new duration and one more line of notes. After the
    // drop those remain, with the people; "Ben likes red", the subtasks, the rule and 19 March go,
    // and 18:00 is read from the title.
    change({ title: 'Family dinner at 6pm', duration: 120, notes: 'Ben likes red\nBring wine' })
    act(form.dropLeftOver)
    const dinner = { title: 'Family dinner at 6pm', date: opened.date, startTime: '18:00', duration: 120, ...people }
    expect(task()).toMatchObject({ ...dinner, notes: 'Bring wine', subtasks: [] })
    expect(task().recurrence).toBeUndefined()
    act(form.leaveEditor)
    open(opened)
    expect(task()).toMatchObject(dinner)

    // Now nothing was written over what came back, so it goes whole. `dropLeftOver` then opens the
    // form anew, which brings up the next one waiting, and after that an empty form.
    act(form.dropLeftOver)
    expect(task()).toMatchObject({ title: 'Pay for lunch', notes: 'With Tom' })
    act(form.dropLeftOver)
    expect(task().title).toBe('')
    expect(task().notes).toBeUndefined()
  })

  // The columns are the name, what was there earlier, what was written since, and what must be
  // left of it, by default all. "Red" is found in "Redo" and "Jared" too, but only whole earlier
  // notes that go on are cut off, together with their line break.
  it.each<[string, Partial<NewTask>, Partial<NewTask>, Partial<NewTask>?]>([
    ['notes that were rewritten', { notes: 'Red' }, { notes: 'Redo the taxes' }],
    ['notes that have its words', { notes: 'Red' }, { notes: 'Call Jared' }],
    ['notes that go on', { notes: 'He likes red\n' }, { notes: 'He likes red\nBring wine' }, { notes: 'Bring wine' }],
    ['another rule', { recurrence: { type: 'daily' } }, { recurrence: { type: 'weekly', daysOfWeek: [6] } }],
  ])('leaves to another title %s', (_, earlier, since, kept = since) => {
    const { form, open, change, task } = openForm()
    change({ title: 'Wrap the gift', ...earlier })
    act(form.leaveEditor)
    open(opened)
    change({ title: 'Family dinner', ...since })
    act(form.dropLeftOver)
    expect(task()).toMatchObject({ title: 'Family dinner', ...kept })
  })
})

const [wednesday, thursday, friday, saturday] = ['2026-03-11', '2026-03-12', '2026-03-13', '2026-03-14']
/**
 * Without a zone the time is read as local, so the day is the same wherever the tests run. At ten
 * in the morning the next quarter of an hour is still on that day.
 */
const setToday = (day: string) => vi.setSystemTime(`${day}T10:00:00`)

describe('the day that was chosen for a new task', () => {
  beforeEach(() => {
    sessionStorage.clear()
    // Only `Date` is replaced. Timers stay real, so whatever waits for them goes on.
    vi.useFakeTimers({ toFake: ['Date'] })
  })
  afterEach(() => void vi.useRealTimers())

  // The columns are the name, today and the form's day at first, the chosen day, then today and
  // the form's day later, and the result. In the first row Friday is chosen on Wednesday and still
  // holds on Thursday; in the second the chosen Wednesday is over by then, and its 19:00 goes with
  // it.
  it.each<[string, string, string, string, string, string, string]>([
    ['is there the next morning', wednesday, wednesday, friday, thursday, thursday, `${friday} 19:00`],
    ['is gone once it is over', wednesday, wednesday, wednesday, thursday, thursday, `${thursday} 11:00`],
    ['may be over by choice', thursday, thursday, wednesday, thursday, thursday, `${wednesday} 19:00`],
    ['is not for the form of another day', wednesday, wednesday, saturday, thursday, friday, `${friday} 11:00`],
    ['waits for the day of its form', wednesday, friday, saturday, friday, friday, `${saturday} 19:00`],
  ])('%s', (_, today, day, chosen, laterToday, laterDay, expected) => {
    const form = renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current
    const open = (date: string) => act(() => form.openEditor({ title: '', date, startTime: '11:00', isAllDay: false }))
    setToday(today)
    open(day)
    act(() => form.setNewTask(task => ({ ...task, title: 'Dentist', date: chosen, startTime: '19:00' })))
    // It may lie open all night.
    setToday(laterToday)
    // The form is left under the later date, while its `openedOn` was set when it opened. What is
    // kept can therefore still be judged by the day on which it began.
    act(form.leaveEditor)
    open(laterDay)
    const { title, date, startTime } = form.taskDraft.now().newTask
    expect([title, `${date} ${startTime}`]).toEqual(['Dentist', expected])
  })
})

describe('the day in the title of a new task', () => {
  beforeEach(() => {
    sessionStorage.clear()
    vi.useFakeTimers({ toFake: ['Date'] })
    // Makes "tomorrow" mean Thursday, 12 March, whenever a title is first typed.
    setToday(wednesday)
  })
  afterEach(() => void vi.useRealTimers())

  /** Types the title on Wednesday, and closes the form. */
  function leaveForm(title: string, way: 'leaveEditor' | 'callOffEditor' = 'leaveEditor') {
    const form = renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current
    const open = (date: string, openInInbox = false) =>
      act(() => form.openEditor({ title: '', date, startTime: '11:00', openInInbox, deadline: null }))
    // Uses the handler of the field, so that notations are read as well as plain words.
    const type = (value: string) => {
      const target = Object.assign(document.createElement('input'), { value })
      act(() => form.handleNewTaskInputChange({ target } as ChangeEvent<HTMLInputElement>))
    }
    open(wednesday)
    type(title)
    act(form[way])
    return { form, open, type, task: () => form.taskDraft.now().newTask }
  }

  // The columns are the title, the way of closing, today at reopening, whether it is in the inbox,
  // and the result. A remembered day holds while it isn't over: on Thursday "tomorrow" is still
  // Thursday, but on Friday it is read anew and gives Saturday.
  it.each<[string, 'leaveEditor' | 'callOffEditor', string, boolean, Partial<NewTask>]>([
    ['Dentist tomorrow 3pm', 'leaveEditor', thursday, false, { date: thursday, startTime: '15:00' }],
    ['Dentist tomorrow 3pm', 'callOffEditor', thursday, false, { date: thursday, startTime: '15:00' }],
    ['Dentist tomorrow 3pm', 'leaveEditor', thursday, true, { deadline: thursday }],
    ['Dentist @tomorrow', 'callOffEditor', thursday, false, { date: thursday, nlFragments: ['@tomorrow'] }],
    ['Dentist @tomorrow', 'leaveEditor', thursday, true, { deadline: null, nlFragments: [] }],
    ['Dentist tomorrow 3pm', 'leaveEditor', friday, false, { date: saturday }],
    ['Dentist @tomorrow', 'leaveEditor', friday, false, { date: saturday }],
  ])('of "%s", after %s, is on %s (in the inbox: %s) %o', (title, way, today, inInbox, expected) => {
    const { open, task } = leaveForm(title, way)
    setToday(today)
    open(today, inInbox)
    expect(task()).toMatchObject({ title, ...expected })
  })

  it.each(['tomorrow', '@tomorrow'])('stays as long as "%s", and no longer', word => {
    const { form, open, type, task } = leaveForm(`Dentist ${word}`)
    setToday(thursday)
    const dayOf = (title: string) => {
      type(title)
      return task().date
    }
    // The form's own day is Saturday, so a fallback to it can be told from the remembered Thursday
    // and from a fresh reading, which gives Friday.
    open(saturday)
    const longer = [`Dentist Smith ${word}`, `Dentist Smith ${word} `, `Dentist Smith ${word} morning`]
    expect(longer.map(dayOf)).toEqual([thursday, thursday, thursday])
    act(form.leaveEditor)
    open(saturday)
    expect(task()).toMatchObject({ title: longer[2], date: thursday })
    // The order matters. Another word gives its own day, no word gives the form's Saturday, and by
    // then Thursday is forgotten, so "tomorrow" typed again on Thursday means Friday.
    const anew = [`Dentist ${word.replace('tomorrow', 'friday')}`, 'Dentist', `Dentist ${word}`]
    expect(anew.map(dayOf)).toEqual([friday, saturday, friday])
  })

  it('is still known after a look in the inbox', () => {
    const { form, open, type, task } = leaveForm('Dentist @tomorrow')
    // In the inbox the notation means nothing, but looking there must not wipe its day, whichever
    // way the form is closed.
    for (const way of ['callOffEditor', 'leaveEditor'] as const) {
      open(wednesday, true)
      act(form[way])
    }
    open(wednesday)
    expect(task()).toMatchObject({ date: thursday, nlFragments: ['@tomorrow'] })
    act(form.leaveEditor)
    open(wednesday, true)
    // This time the notation itself is deleted in the inbox, so there is no day left to bring
    // back.
    type('Dentist')
    act(form.leaveEditor)
    open(wednesday)
    expect(task()).toMatchObject({ date: wednesday, nlFragments: [] })
  })

  it('goes with its chip', () => {
    const { form, open, task } = leaveForm('Dentist tomorrow')
    setToday(thursday)
    open(saturday)
    // Without its chip the word no longer sets a day, and the form's own Saturday shows.
    act(() => task().nlChips?.forEach(form.dismissNlChip))
    expect(task().date).toBe(saturday)
  })

  it('comes back after a no to another one', () => {
    const { form, open, type, task } = leaveForm('Dentist tomorrow')
    open(wednesday)
    // A day chosen by hand wins over the words typed after it, so "friday" doesn't move it. The no
    // then drops the choice, and the title's Friday comes through.
    act(() => form.setNewTask(before => ({ ...before, date: saturday })))
    type('Dentist friday')
    expect(task().date).toBe(saturday)
    act(form.callOffEditor)
    setToday(thursday)
    open(thursday)
    expect(task().date).toBe(friday)
  })
})
