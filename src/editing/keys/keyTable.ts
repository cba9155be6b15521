import type { ParseKeys } from 'i18next'
import { type DesktopView, desktopCycleList, nextViewInCycle, type SharedSetter, viewShortcutKeys } from '../../core'
import { noonOfDay } from '../../lib/civilDate'

// The keys of the classic layout. A key stands here once: it works, and the help lists it. A key whose target is still
// to come gets its row with that.

/** What the keys need, under the names of the contexts. */
export interface KeyMembers {
  performUndo(): void
  performRedo(): void
  toggleSpotlight(): void
  toggleShortcutHelp(): void
  /** At the slot under the pointer, if there is one. */
  openNewTaskForm(): void
  openNewInboxTask(): void
  setDarkMode: SharedSetter<boolean>
  openSettings(): void
  toggleBackupMenu(): void
  toggleIntentLog(): void
  goalsProjectsEnabled: boolean
  toggleGoals(): void
  openDayDial(): void
  openRoutines(): void
  openHabits(): void
  openBucketList(): void
  openVoiceInput(): void
  /** While AI may plan anew what was left undone. */
  openReschedule: (() => void) | null
  /** While the goals space is shown. At first, it is still to come. */
  goalsSpaceKeys: GoalsSpaceKeys | 'coming' | null
  /** Only while there is time enough ahead. */
  startFocus(): void
  goToToday(): void
  changeDate(steps: number): void
  setSelectedDate: SharedSetter<Date>
  /** The month to jump to a day from. */
  setShowMonthView: SharedSetter<boolean>
  setViewedMonth(month: Date): void
  monthViewActive: boolean
  openMonthDaySheet(): void
  isMobile: boolean
  /** Of the side panel; phones have tabs of their own. */
  tabletActiveTab: 'zelvo' | 'inbox'
  setTabletActiveTab(tab: 'zelvo' | 'inbox'): void
  setShowMobileTagFilter: SharedSetter<boolean>
  canShowViewCycler: boolean
  schedOnlyCycler: boolean
  effectiveViewMode: DesktopView
  hiddenViews: { desktop: DesktopView[] }
  setViewMode(view: DesktopView): void
}

/** What the keyboard may ask of the goals space. */
export interface GoalsSpaceKeys {
  setTab(tab: 'goals' | 'projects'): void
  newItem(): void
  focusFilter(): void
  moveSelection(step: -1 | 1): void
  /** False when nothing is selected that could be opened. */
  openSelected(): boolean
}

export interface PlannerKey {
  section: 'navigation' | 'app' | 'edit' | 'create'
  /** As the help writes it. */
  cap: string
  label: ParseKeys
  /** For the label. */
  view?: DesktopView
  /** What each pressed combination does, by its name as `pressedKey` gives it. One that answers false leaves the key alone. */
  presses: Partial<Record<string, () => unknown>>
  /** Beside the page: while typing too, or over dialogs but not while typing. */
  reach?: 'everywhere' | 'dialogs'
}

const keysOfGoalsSpace = (space: GoalsSpaceKeys): PlannerKey[] => [
  {
    section: 'navigation',
    cap: '↑ / ↓',
    label: 'shortcuts.goalsStep',
    presses: { ArrowUp: () => space.moveSelection(-1), ArrowDown: () => space.moveSelection(1) },
  },
  { section: 'navigation', cap: 'Enter', label: 'shortcuts.goalsOpenPlanner', presses: { Enter: space.openSelected } },
  { section: 'navigation', cap: ',', label: 'goals.goals', presses: { ',': () => space.setTab('goals') } },
  { section: 'navigation', cap: '.', label: 'goals.projects', presses: { '.': () => space.setTab('projects') } },
  { section: 'navigation', cap: '/', label: 'goals.filterProjects', presses: { '/': space.focusFilter } },
  { section: 'create', cap: 'N', label: 'shortcuts.goalsNewItem', presses: { n: space.newItem } },
]

const rescheduleKey = (open: () => void): PlannerKey => ({
  section: 'create',
  cap: 'E',
  label: 'shortcuts.rescheduleTasks',
  presses: { e: open },
})

export function keyTable(members: KeyMembers, isApple = /Mac|iPhone|iPad/.test(navigator.platform)): PlannerKey[] {
  const { changeDate, setSelectedDate, monthViewActive, effectiveViewMode, setViewMode } = members
  const views = desktopCycleList(members.canShowViewCycler, false, members.hiddenViews.desktop)
  const canSwitchViews = members.canShowViewCycler || members.schedOnlyCycler
  const nextView = () => setViewMode(nextViewInCycle(views, effectiveViewMode))
  /** The open month stays with the selected date. */
  const withMonth = (step: () => void) => () => {
    step()
    members.setViewedMonth(setSelectedDate.now())
  }
  const openTab = (tab: 'zelvo' | 'inbox') => () => {
    members.setTabletActiveTab(tab)
    members.setShowMobileTagFilter(false)
  }
  const moveBy = (days: number) => () => setSelectedDate(date => noonOfDay(date, days))
  const inMonth = (presses: PlannerKey['presses']) => (monthViewActive ? presses : {})

  const monthKeys: PlannerKey[] = [
    {
      section: 'navigation',
      cap: 'M',
      label: 'shortcuts.toggleMonthNav',
      presses: { m: withMonth(() => members.setShowMonthView(isOpen => !isOpen)) },
    },
    {
      section: 'navigation',
      cap: 'Space',
      label: 'shortcuts.monthStepDay',
      presses: inMonth({ Space: moveBy(1), 'Shift+Space': moveBy(-1) }),
    },
    {
      section: 'navigation',
      cap: '↑ / ↓',
      label: 'shortcuts.monthStepWeek',
      presses: inMonth({ ArrowUp: moveBy(-7), ArrowDown: moveBy(7) }),
    },
    {
      section: 'navigation',
      cap: 'Enter',
      label: 'shortcuts.monthOpenDay',
      presses: inMonth({ Enter: members.openMonthDaySheet }),
    },
  ]
  const viewKeys: PlannerKey[] = [
    ...views.map((view): PlannerKey => {
      const cap = viewShortcutKeys[view]
      return {
        section: 'navigation',
        cap,
        label: 'shortcuts.viewNamed',
        view,
        presses: { [cap]: () => setViewMode(view) },
      }
    }),
    { section: 'navigation', cap: 'C', label: 'shortcuts.cycleViews', presses: { c: nextView, C: nextView } },
  ]

  const panelKeys: PlannerKey[] = [
    { section: 'app', cap: ',', label: 'shortcuts.sidePanelZelvo', presses: { ',': openTab('zelvo') } },
    { section: 'app', cap: '.', label: 'shortcuts.sidePanelInbox', presses: { '.': openTab('inbox') } },
  ]
  const tagKey: PlannerKey = {
    section: 'app',
    cap: '/',
    label: 'shortcuts.filterByTag',
    presses: { '/': () => members.setShowMobileTagFilter(isOpen => !isOpen) },
  }

  const goalsKey: PlannerKey = {
    section: 'app',
    cap: 'G',
    label: 'shortcuts.goalsProjects',
    presses: { g: members.toggleGoals },
  }

  const { goalsSpaceKeys } = members
  const inCalendar = (...keys: PlannerKey[]) => (goalsSpaceKeys ? [] : keys)

  return [
    ...(goalsSpaceKeys && goalsSpaceKeys !== 'coming' ? keysOfGoalsSpace(goalsSpaceKeys) : []),
    ...inCalendar(
      { section: 'navigation', cap: 'T', label: 'shortcuts.goToToday', presses: { t: withMonth(members.goToToday) } },
      {
        section: 'navigation',
        cap: '← / →',
        label: 'shortcuts.prevNext',
        presses: { ArrowLeft: withMonth(() => changeDate(-1)), ArrowRight: withMonth(() => changeDate(1)) },
      },
      ...(views.includes('month') ? monthKeys : []),
      ...(canSwitchViews ? viewKeys : []),
    ),
    {
      section: 'app',
      cap: isApple ? '⌘K' : 'Ctrl+K',
      label: 'shortcuts.searchTasks',
      presses: { 'Control+k': members.toggleSpotlight },
      reach: 'everywhere',
    },
    ...inCalendar(...(members.isMobile || members.tabletActiveTab === 'zelvo' ? [tagKey] : [])),
    ...inCalendar({ section: 'app', cap: 'F', label: 'shortcuts.focusMode', presses: { f: members.startFocus } }),
    ...(members.goalsProjectsEnabled ? [goalsKey] : []),
    { section: 'app', cap: 'H', label: 'shortcuts.habitsShortcut', presses: { h: members.openHabits } },
    { section: 'app', cap: 'U', label: 'bucket.title', presses: { u: members.openBucketList } },
    { section: 'app', cap: 'O', label: 'shortcuts.dayDial', presses: { o: members.openDayDial } },
    {
      section: 'app',
      cap: 'L',
      label: 'shortcuts.intentLog',
      presses: { l: members.toggleIntentLog, L: members.toggleIntentLog },
      reach: 'dialogs',
    },
    {
      section: 'app',
      cap: 'D',
      label: 'shortcuts.toggleDarkMode',
      presses: { d: () => members.setDarkMode(isDark => !isDark) },
    },
    { section: 'app', cap: 'S', label: 'common.settings', presses: { s: members.openSettings } },
    { section: 'app', cap: 'B', label: 'shortcuts.backupMenu', presses: { b: members.toggleBackupMenu } },
    ...inCalendar(...(members.isMobile ? [] : panelKeys)),
    {
      section: 'app',
      cap: '?',
      label: 'shortcuts.thisHelp',
      presses: { '?': members.toggleShortcutHelp },
      reach: 'dialogs',
    },
    {
      section: 'edit',
      cap: isApple ? '⌘Z' : 'Ctrl+Z',
      label: 'shortcuts.undoAction',
      presses: { 'Control+z': members.performUndo },
      reach: 'everywhere',
    },
    {
      section: 'edit',
      cap: isApple ? '⌘⇧Z' : 'Ctrl+Y',
      label: 'shortcuts.redoAction',
      presses: { 'Control+Shift+z': members.performRedo, 'Control+y': members.performRedo },
      reach: 'everywhere',
    },
    ...inCalendar({
      section: 'create',
      cap: 'N',
      label: 'shortcuts.newScheduledTask',
      presses: { n: members.openNewTaskForm },
    }),
    { section: 'create', cap: 'I', label: 'shortcuts.newInboxTask', presses: { i: members.openNewInboxTask } },
    ...(members.openReschedule ? [rescheduleKey(members.openReschedule)] : []),
    { section: 'create', cap: 'V', label: 'shortcuts.voiceTaskInput', presses: { v: members.openVoiceInput } },
    { section: 'create', cap: 'R', label: 'shortcuts.routinesDashboard', presses: { r: members.openRoutines } },
  ]
}

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

/**
 * The name of a pressed combination: a character as it is produced, or the key with what is held. Letters of another
 * alphabet count by the key that they lie on, so that every keyboard has all the keys.
 */
export function pressedKey({ key, code, ctrlKey, metaKey, altKey, shiftKey }: KeyPress): string | null {
  if (altKey) return null
  const isLetter = /^\p{L}$/u.test(key)
  const isForeign = isLetter && !/^\p{Script=Latin}$/u.test(key)
  const letter = (isForeign && code.match(/^Key(.)$/)?.[1]) || key
  // Caps Lock makes no other key of it.
  const character = isLetter ? (shiftKey ? letter.toUpperCase() : letter.toLowerCase()) : key
  const shift = shiftKey ? 'Shift+' : ''
  if (ctrlKey || metaKey) return `Control+${shift}${character.toLowerCase()}`
  if (character === ' ') return `${shift}Space`
  return character.length > 1 ? shift + character : character
}
