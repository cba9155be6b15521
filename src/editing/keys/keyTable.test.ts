/*
 * Checks how key presses are named and which rows the table holds in each situation. The table is
 * built from mocked members, then examined through its caps in order, its press names and the
 * effects of pressing. Only the selected date has working state behind it, so that steps through
 * days can be added up.
 */
import { describe, expect, it, vi } from 'vitest'
import { type KeyMembers, keyTable, pressedKey } from './keyTable'

/**
 * The code is empty unless a case gives one, so a letter of another alphabet needs it to find its
 * Latin key.
 */
const press = (key: string, more: Partial<KeyboardEvent> = {}) =>
  pressedKey({ key, code: '', ctrlKey: false, metaKey: false, altKey: false, shiftKey: false, ...more })

// Each case holds the expected name, the produced character and what differs from a bare press.
// Control and Meta share one name, and Alt gives null. The Cyrillic letter on KeyN becomes 'n',
// whereas 'é' is Latin already and stays as it is.
it.each<[string | null, string, Partial<KeyboardEvent>]>([
  ['n', 'n', {}],
  ['N', 'N', { shiftKey: true }],
  // With Caps Lock on, Shift gives small letters.
  ['n', 'N', {}],
  ['N', 'n', { shiftKey: true }],
  ['?', '?', { shiftKey: true }],
  ['Shift+Space', ' ', { shiftKey: true }],
  ['ArrowLeft', 'ArrowLeft', {}],
  ['Control+z', 'z', { ctrlKey: true }],
  ['Control+Shift+z', 'Z', { metaKey: true, shiftKey: true }],
  [null, 'z', { ctrlKey: true, altKey: true }],
  ['n', 'т', { code: 'KeyN' }],
  ['C', 'С', { code: 'KeyC', shiftKey: true }],
  ['Control+z', 'я', { code: 'KeyZ', ctrlKey: true }],
  ['é', 'é', { code: 'Digit2' }],
])('names a press %s', (name, key, more) => {
  expect(press(key, more)).toBe(name)
})

const wide = { canShowViewCycler: true, schedOnlyCycler: false }
/**
 * No room for the full cycler, yet views can still be switched, as either flag is enough for the
 * view keys.
 */
const narrow = { canShowViewCycler: false, schedOnlyCycler: true }

function openTable(more: Partial<KeyMembers> = {}) {
  const action = () => vi.fn()
  let date = new Date(2026, 2, 11, 12)
  // Imitates a shared setter: it takes a date or a function of the current one, and now() reads
  // the same variable.
  const setSelectedDate: KeyMembers['setSelectedDate'] = Object.assign(
    (next: Date | ((date: Date) => Date)) => {
      date = typeof next === 'function' ? next(date) : next
    },
    { now: () => date },
  )
  // The other setters only record their calls and do not run the function passed to them, so their
  // now() stays false. Overrides are spread last and win.
  const members: KeyMembers = {
    performUndo: action(),
    performRedo: action(),
    toggleSpotlight: action(),
    toggleShortcutHelp: action(),
    openSettings: action(),
    toggleBackupMenu: action(),
    toggleIntentLog: action(),
    goalsProjectsEnabled: false,
    toggleGoals: action(),
    openDayDial: action(),
    openRoutines: action(),
    openHabits: action(),
    openBucketList: action(),
    openVoiceInput: action(),
    openReschedule: null,
    goalsSpaceKeys: null,
    startFocus: action(),
    openNewTaskForm: action(),
    openNewInboxTask: action(),
    setDarkMode: Object.assign(action(), { now: () => false }),
    goToToday: action(),
    changeDate: action(),
    setSelectedDate,
    setShowMonthView: Object.assign(action(), { now: () => false }),
    setViewedMonth: action(),
    isMobile: false,
    tabletActiveTab: 'zelvo',
    setTabletActiveTab: action(),
    setShowMobileTagFilter: Object.assign(action(), { now: () => false }),
    monthViewActive: false,
    openMonthDaySheet: action(),
    ...wide,
    effectiveViewMode: 'multi',
    hiddenViews: { desktop: [] },
    setViewMode: vi.fn(),
    ...more,
  }
  // Fixed to non-Apple, so the caps read Ctrl on whatever machine runs the tests.
  const table = keyTable(members, false)
  return {
    members,
    // Takes the first row that knows the name and hands back its answer; without such a row
    // nothing happens.
    press: (name: string) => table.find(({ presses }) => presses[name])?.presses[name]?.(),
    caps: table.map(({ cap }) => cap).join(' '),
    names: table.flatMap(({ presses }) => Object.keys(presses)),
    day: () => date.getDate(),
  }
}

const goalsSpaceKeys = () => ({
  setTab: vi.fn(),
  newItem: vi.fn(),
  focusFilter: vi.fn(),
  moveSelection: vi.fn(),
  openSelected: vi.fn(() => false),
})

describe('the table', () => {
  it.each<[string, Partial<KeyMembers>]>([
    ['in the calendar with the month open', { monthViewActive: true }],
    ['on a phone', { isMobile: true, monthViewActive: true }],
    ['while the goals are still to come', { goalsSpaceKeys: 'coming' }],
    ['among the goals', { goalsSpaceKeys: goalsSpaceKeys() }],
  ])('gives each key once %s', (_, place) => {
    // Optional rows are switched on to bring out clashes. A name given twice would leave the
    // second row dead, since the lookup stops at the first.
    const { names } = openTable({ goalsProjectsEnabled: true, openReschedule: vi.fn(), ...place })
    expect(names).toEqual([...new Set(names)])
  })

  it('has the keys of the views that the window has room for', () => {
    expect(openTable().caps).toContain('1 2 3 4 5 6 C')
    const hidden = openTable({ ...narrow, effectiveViewMode: 'sched', hiddenViews: { desktop: ['ruza'] } })
    expect(hidden.caps).toContain('1 4 5 C')
    // '2' has no row here, so the single call comes from 'C', which moves on from 'sched' to
    // 'multi'.
    hidden.press('2')
    hidden.press('C')
    expect(hidden.members.setViewMode).toHaveBeenCalledExactlyOnceWith('multi')
    expect(openTable({ canShowViewCycler: false }).caps).not.toMatch(/\d| C /)
    expect(openTable({ hiddenViews: { desktop: ['month'] } }).caps).not.toContain('Space')
  })

  it('has the keys of the side panel where there is one', () => {
    expect(openTable().caps).toContain('/ F H U O L D S B , . ?')
    // Ctrl+K stands right before F, which shows that the tag filter is gone with the inbox tab
    // open.
    expect(openTable({ tabletActiveTab: 'inbox' }).caps).toContain('Ctrl+K F H U O L D S B , . ?')
    expect(openTable({ isMobile: true }).caps).toContain('/ F H U O L D S B ?')
  })

  it('plans anew by a key only while AI may', () => {
    const openReschedule = vi.fn()
    const table = openTable({ openReschedule })
    expect(table.caps).toMatch(/ N I E V R$/)
    table.press('e')
    expect(openReschedule).toHaveBeenCalledOnce()
  })

  it('has keys of their own for the goals, which silence those of the calendar', () => {
    const space = goalsSpaceKeys()
    const { press: pressIn, caps, members } = openTable({ goalsSpaceKeys: space, monthViewActive: true })
    expect(caps).toBe('↑ / ↓ Enter , . / N Ctrl+K H U O L D S B ? Ctrl+Z Ctrl+Y I V R')
    // 'n' and ',' now act on the goals space; 't', ArrowLeft and Space find no row, even with the
    // month open.
    for (const key of ['n', 't', 'ArrowLeft', 'Space', 'ArrowDown', ',']) pressIn(key)
    expect(members.openNewTaskForm).not.toHaveBeenCalled()
    expect(space.moveSelection).toHaveBeenCalledExactlyOnceWith(1)
    // The false must come through unchanged, as it tells the page to leave Enter alone.
    expect(pressIn('Enter')).toBe(false)
  })

  it('steps through days and weeks only in the month view', () => {
    const month = openTable({ monthViewActive: true })
    month.press('Space')
    month.press('ArrowDown')
    // 11 + 1 + 7 = 19; the way back below takes off 1 and 7 again.
    expect(month.day()).toBe(19)
    month.press('Shift+Space')
    month.press('ArrowUp')
    expect(month.day()).toBe(11)
    const other = openTable()
    // The row for Space exists here too, but its presses are empty.
    other.press('Space')
    expect(other.day()).toBe(11)
  })
})
