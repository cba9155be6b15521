import { useCallback, useEffect, useMemo, useState } from 'react'
import { defaultHushProfile, useAccount, wholeProfile } from '../accounts'
import {
  addDeepLinkRoutes,
  type LinkParameters,
  useAppContext,
  useCommands,
  useFeatureContext,
  useHandedState,
} from '../core'
import { toDateKey } from '../lib/civilDate'
import { listFilter } from '../lib/longLists'
import { indexByProject, type Task } from '../tasks'
import { dayList, indexDeadlines, workingTasks } from './dayLists'
import { useCalmToast } from './frame/useCalmToast'
import { useJournalMeta } from './journal/useJournalMeta'
import { seriesDaysIn } from './periodFigures'
import { useReleaseCheck } from './release/useReleaseCheck'
import type { CalmDialog, CalmPage, PlanFilter, YearTab } from './screen'
import { notSavedText, useStoredState } from './useStoredState'

/** To be called once, by `HushShell`: everybody else reads the state through `useCalm`. */
export function useCalmState() {
  const toast = useCalmToast()
  return {
    ...useScreen(),
    ...toast,
    ...useRecords(),
    ...usePreferences(toast.showShellToast),
    ...useLists(),
    releaseCheck: useReleaseCheck(),
  }
}

/** What is open; a new start of the layout begins on the first page, but for the one at midnight. */
function useScreen() {
  const [page, setPage] = useHandedState<CalmPage>('page', 'today')
  const [isInboxOpen, setInboxOpen] = useHandedState('isInboxOpen', false)
  const [areExtrasOpen, setExtrasOpen] = useHandedState('areExtrasOpen', false)
  const [dialog, openDialog] = useState<CalmDialog | null>(null)
  const [planFilter, setPlanFilter] = useState<PlanFilter>('all')
  const [yearTab, setYearTab] = useHandedState<YearTab>('yearTab', 'plans')
  const [journalEntryId, setJournalEntryId] = useHandedState<string | null>('journalEntryId', null)
  const closeDialog = useCallback(() => openDialog(null), [])
  useEffect(() => {
    function overview({ tab }: LinkParameters) {
      setInboxOpen(tab === 'inbox')
      setPage('today')
    }
    function plan({ kind, id }: LinkParameters) {
      if (id) openDialog({ type: 'planDetail', kind: kind === 'goal' ? 'year' : 'month', id })
    }
    return addDeepLinkRoutes({ overview, plan })
  }, [setInboxOpen, setPage])
  return {
    page,
    setPage,
    /** The first page shows the inbox in place of the day. */
    isInboxOpen,
    setInboxOpen,
    areExtrasOpen,
    setExtrasOpen,
    dialog,
    openDialog,
    closeDialog,
    planFilter,
    setPlanFilter,
    yearTab,
    setYearTab,
    journalEntryId,
    setJournalEntryId,
  }
}

/** What the calm layout stores. Each setter answers false when the store refuses. */
function useRecords() {
  const { session } = useAccount()
  const [defaults] = useState(() => defaultHushProfile(session))
  const [stored, setProfile] = useStoredState('hush-profile', defaults)
  const profile = useMemo(() => wholeProfile(stored, defaults), [stored, defaults])
  const journal = useJournalMeta()
  const [planMeta, setPlanMeta] = useStoredState('hush-plan-meta', {})
  return {
    profile,
    setProfile,
    displayName: profile.nickname || '我的空间',
    quote: profile.quote || '慢一点，也是在往前。',
    ...journal,
    planMeta,
    setPlanMeta,
  }
}

/** Choices that are stored at a press. */
function usePreferences(showShellToast: (text: string) => void) {
  const [theme, storeTheme] = useStoredState('hush-theme', 'system')
  const [isJournalDark, storeJournalDark] = useStoredState('hush-journal-dark', true)
  const [hidesDone, storeHidesDone] = useStoredState('hush-hide-done', false)
  const tell = (isKept: boolean) => {
    if (!isKept) showShellToast(notSavedText)
  }
  const commands = useCommands({
    setTheme: (next: typeof theme) => tell(storeTheme(next)),
    setJournalDark: (isDark: boolean) => tell(storeJournalDark(isDark)),
    setHidesDone: (hides: boolean) => tell(storeHidesDone(hides)),
  })
  return { theme, isJournalDark, hidesDone, ...commands }
}

/** What several pages show of the planner's lists. */
function useLists() {
  const { tasks, unscheduledTasks, recurringTasks, getTasksForDate, selectedDate, today } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const visible = useMemo(() => listFilter<Task>(isVisibleForUser), [isVisibleForUser])
  const waiting = useMemo(() => visible(unscheduledTasks), [visible, unscheduledTasks])
  const working = useMemo(() => workingTasks(visible(tasks), waiting), [visible, tasks, waiting])
  const deadlines = useMemo(() => indexDeadlines(waiting), [waiting])
  return {
    today,
    /** "YYYY-MM-DD"; its month and year are the selected ones. */
    selectedDay: toDateKey(selectedDate),
    /** Of the inbox, what the user of this device sees. */
    waitingTasks: waiting,
    workingTasks: working,
    /** For the figures of a month or year: what was done counts there for good, also once it is archived. */
    recordedTasksIn: useCallback(
      (period: string) => visible(tasks).concat(waiting, seriesDaysIn(period, recurringTasks, isVisibleForUser, today)),
      [visible, tasks, waiting, recurringTasks, isVisibleForUser, today],
    ),
    tasksByProject: useMemo(() => indexByProject(working), [working]),
    tasksOfDay: useCallback(
      (date: string) => dayList(getTasksForDate(date, false), deadlines, date),
      [getTasksForDate, deadlines],
    ),
  }
}
