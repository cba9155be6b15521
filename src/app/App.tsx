/*
 * Builds the state of the whole planner in one component and hands it to the screens. The first
 * hooks get picked members; later ones get the shared `planner` object, which `addTo` widens step
 * by step with their results. After the last hook that keeps something, the collected slices go to
 * persistence and then to the sync. The results are split among three nested contexts, and a
 * desktop or native shell gets an object of its own. The order of calls matters: when a hook is
 * called, it finds in `planner` only what was put there above it.
 */
import { quietStore, readOwner, useAccount } from '../accounts'
import {
  useAiConfig,
  useAiDailyBriefings,
  useFrameNudge,
  useScheduling,
  useSubtaskRequests,
  useVoiceDialog,
  useWeekInsights,
} from '../ai'
import { useBackups } from '../backup/useBackups'
import { useCalendars, useEventNotes } from '../calendars'
import { useInboxAutoArchive, useProjectFilter } from '../classic'
import { AppProvider, FeatureProvider, SyncProvider } from '../core/contexts'
import { fetchAhead, fetchedScreen } from '../core/fetchedScreen'
import { useSharedState } from '../core/members'
import type { SyncNotification } from '../core/notices'
import { useClock } from '../core/useClock'
import { useOnboarding } from '../core/useOnboarding'
import { useUISounds } from '../core/useUISounds'
import { useDailyContent } from '../dailyContent/useDailyContent'
import { useEditing } from '../editing'
import { useGoalsProjects } from '../goals'
import { useGoalsSpace } from '../goalsSpace/useGoalsSpace'
import { useHousehold } from '../household/useHousehold'
import { useRosterSync } from '../household/useRosterSync'
import { useIntents } from '../intents/useIntents'
import { useMcpBridge } from '../mcp/useMcpBridge'
import { useObsidian, useObsidianSync } from '../obsidian'
import { isDesktopShell, isNativeShell } from '../platform/bridges'
import { useReminderSettings, useReminders, useWeeklyReview } from '../reminders'
import { useDayDial, useDayFrames, useFocusLog, useFocusScreens, useFrames, useHabits, useRoutines } from '../routines'
import { usePastDos, useRuzaFocus, useRuzaLedgerRecorder, useRuzaRecords, useRuzaRecordUndo } from '../ruza'
import { useUpdateCheck } from '../settings/update/useUpdateCheck'
import { useSettings } from '../settings/useSettings'
import { useSettingsForm } from '../settings/useSettingsForm'
import { useSettingsScreens } from '../settings/useSettingsScreens'
import { useUnsavedSettings } from '../settings/useUnsavedSettings'
import { useWelcome } from '../settings/welcome/useWelcome'
import { useFileSync } from '../sync/useFileSync'
import { usePlannerSide } from '../sync/usePlannerSide'
import { useSyncServer } from '../syncServer/useSyncServer'
import { useDailyNotes, useTasks } from '../tasks'
import { useTodoistSync } from '../todoist'
import { useTrmnlSync } from '../trmnl'
import { useTranslation } from '../ui/useTranslation'
import {
  dragState,
  isGestureActive,
  takeHoveredSlot,
  useDayWindows,
  useTaskFilters,
  useTaskStatistics,
  useTaskViews,
  useTimeGrid,
  useTimelines,
} from '../views'
import { useWeather } from '../weather/useWeather'
import { addTo, type Beside, collectSlices, joined } from './features'
import { AppShell, fetchFirstScreens } from './shown/AppShell'
import { useDayLinks } from './shown/useDayLinks'
import { useManagers } from './shown/useManagers'
import { useMidnight } from './shown/useMidnight'
import { useOpenViews } from './shown/useOpenViews'
import { useTagFilter } from './shown/useTagFilter'
import { usePersistence } from './stored/usePersistence'
import { useTaskLists } from './stored/useTaskLists'
import { useUndoRedo } from './undone/useUndoRedo'

/**
 * A function, so that it tells the state of the drag when it is asked and not that of the last
 * render.
 */
const isPullingEdge = () => dragState().isResizing

/** Calls one hook for each feature, within `stored` if it keeps anything, and sorts the results into three contexts. */
export function usePlanner() {
  const { t, i18n } = useTranslation()
  const clock = useClock()
  const { currentTime, today } = clock
  // Declared up here because many hooks need the value, though its setter goes to `usePersistence`
  // much further down.
  const [dataLoaded, setDataLoaded] = useSharedState(false)
  const [syncNotification, setSyncNotification] = useSharedState<SyncNotification | null>(null)

  // What passes through `stored` is what `allSlices` gives later. A feature that keeps something
  // but isn't wrapped would be missing from what persistence and sync are given.
  const { stored, allSlices } = collectSlices()
  // Before all others: what is written first finds room in a full store.
  const lists = stored(useTaskLists())
  const settingsScreens = useSettingsScreens()
  const updates = useUpdateCheck()
  const settings = stored(useSettings({ t, language: i18n.language }))
  const household = stored(useHousehold())
  const openViews = useOpenViews(settings)
  const sounds = stored(useUISounds())
  const onboarding = stored(useOnboarding())
  const tagFilter = stored(useTagFilter())
  const weather = stored(useWeather(settings.weatherEnabled))
  const dailyContent = useDailyContent(settings.dailyContentEnabled)

  // Stands below the lists, household and sounds that it is given, and above habits, routines,
  // frames and calendars, which take its members.
  const undo = useUndoRedo({ ...lists, ...household, ...sounds, t })
  useUnsavedSettings({ ...settings, ...undo, currentTime })

  const ai = stored(useAiConfig())
  const goals = stored(useGoalsProjects())
  const dayDial = stored(useDayDial())
  const goalsSpace = useGoalsSpace({ ...openViews, ...settingsScreens, ...goals, ...dayDial })
  const habits = stored(useHabits({ today, ...household, ...sounds, ...undo }))
  const routines = stored(useRoutines({ today, ...household, ...sounds, ...undo }))
  const frames = stored(useFrames({ today, dataLoaded, ...household, ...undo, ...sounds }))
  const focusLog = stored(useFocusLog())
  const reminderSettings = stored(useReminderSettings())
  // The settings are picked one by one here, so one that the calendars newly need has to be added
  // to this list.
  const calendars = stored(
    useCalendars({
      ...household,
      ...openViews,
      weekStartDay: settings.weekStartDay,
      weekViewMode: settings.weekViewMode,
      calendarFilter: settings.calendarFilter,
      setCalendarFilter: settings.setCalendarFilter,
      syncCalendarCreds: settings.syncCalendarCreds,
      setSyncCalendarCreds: settings.setSyncCalendarCreds,
      markOnboardingStep: onboarding.markOnboardingStep,
      t,
      language: i18n.language,
      today,
      dataLoaded,
      ...lists,
      ...undo,
      setSyncNotification,
    }),
  )
  const shownLists = { ...lists, ...stored(useEventNotes({ ...lists, ...calendars, currentTime, today })) }
  // Passed as a function, which leaves it to the hook when the owner is read.
  const ruza = useRuzaRecords(() => readOwner(quietStore))

  const dailyNotes = stored(useDailyNotes(household))
  const { isVisibleForUser, meUserSyncId, multiUserEnabled } = household
  const obsidian = stored(
    useObsidian({
      ...lists,
      ...goals,
      t,
      dataLoaded,
      isVisibleForUser,
      dailyNoteTemplate: settings.dailyNoteTemplate,
    }),
  )
  /** What all features below choose from. */
  const planner = joined(
    { t, language: i18n.language, dataLoaded, currentTime, today, setSyncNotification },
    { isGestureActive, isPullingEdge, takeHoveredSlot, noteNames: obsidian.vaultNotes.names },
    sounds,
    onboarding,
    shownLists,
    undo,
    settings,
    settingsScreens,
    household,
    openViews,
    tagFilter,
    goals,
    goalsSpace,
    habits,
    routines,
    frames,
    focusLog,
    dayDial,
    reminderSettings,
    calendars,
    ruza,
    ai,
    dailyNotes,
    obsidian,
  )
  const managers = useManagers(planner)
  const projectFilter = useProjectFilter(planner)
  // Done before the next hook, so that the filters and what follows can find the project filter.
  // The steps down to the timelines go the same way: call a hook, add its result, call the next.
  addTo(planner, projectFilter)
  const filters = stored(useTaskFilters(planner))
  const statistics = useTaskStatistics(planner)
  // The statistics were called above this line, so at their call the filters are not in `planner`
  // yet.
  addTo(planner, filters)
  const taskViews = useTaskViews(planner)
  addTo(planner, taskViews)
  const dayFrames = useDayFrames(planner)
  addTo(planner, dayFrames)
  const taskMembers = useTasks(planner)
  const dayWindows = stored(useDayWindows(household))
  const timeGrid = useTimeGrid()
  // These three are added together, since none of them is given to another. The day links, past
  // days, focus screens and timelines below can find them all.
  addTo(planner, taskMembers, dayWindows, timeGrid)
  const dayLinks = useDayLinks(planner)
  const pastDos = usePastDos(planner)
  const focusScreens = useFocusScreens(planner)
  const timelines = useTimelines(planner)
  // Editing comes after this and finds the timelines; the hooks above it don't at their call.
  addTo(planner, timelines)
  const editing = useEditing(planner)
  const reminders = useReminders(planner)
  const weeklyReview = stored(useWeeklyReview(planner))
  const trmnl = stored(useTrmnlSync(planner))
  const todoist = stored(useTodoistSync({ ...lists, ...undo, dataLoaded, multiUserEnabled }))
  const briefings = stored(useAiDailyBriefings(planner))
  const scheduling = useScheduling(planner)
  const frameNudge = useFrameNudge(planner)
  const subtaskRequests = useSubtaskRequests(planner)
  const weekInsights = useWeekInsights(planner)
  const voiceDialog = useVoiceDialog(planner)

  // Has to stay below the last call of `stored`: a slice that came later would be missing here. A
  // new feature that keeps something belongs above this line.
  const slices = allSlices()
  // `takeIn` and `observeSaves` are split off, because `persistence` is spread into the sync
  // context and screens would find them there. Hooks still get them through `planner`.
  const { takeIn, observeSaves, ...persistence } = usePersistence({
    slices,
    currentTime,
    // The hooks of the lists and calendars run long before persistence exists, so they can't wait
    // for it themselves. It calls back into them here, the lists first.
    afterLoad() {
      lists.settleLoaded()
      calendars.settleCalendars()
    },
    dataLoaded,
    setDataLoaded,
    ...undo,
  })
  const { session, conflict } = useAccount()
  // Two booleans stand for session and conflict, so `planner` holds neither of these objects.
  const account = { isSignedIn: session !== null, hasAccountConflict: conflict !== null }
  // From here on a hook that gets `planner` can save and take in data. The Obsidian sync, backups
  // and file sync come below for this reason.
  addTo(planner, persistence, { takeIn, observeSaves }, account)
  const obsidianSync = useObsidianSync(planner)
  const ruzaFocus = useRuzaFocus(planner)
  const backups = useBackups(planner)
  // Needs the backup function from the line above and the retention days of the calendars. Its
  // slices are more than those of persistence: `sentSettings` are added only here, in a new array,
  // so the one that persistence got stays as it is.
  const { isRemoteApply, fetchPlannerSide } = usePlannerSide({
    ...ruza,
    isMeUnknownNow: household.isMeUnknownNow,
    syncRetentionDays: calendars.syncRetentionDays,
    saveBackupBeforeSync: backups.saveBackupBeforeSync,
    saveData: persistence.saveData,
    takeIn,
    slices: [...slices, ...settings.sentSettings],
  })
  // The file sync can find this function, and the roster sync below it can find in turn what the
  // file sync returns.
  addTo(planner, { fetchPlannerSide })
  const fileSync = useFileSync(planner)
  addTo(planner, fileSync)
  const rosterSync = useRosterSync(planner)
  // Gets picked members instead of `planner`. Its own are added afterwards, in time for the sync
  // server and the MCP bridge.
  const intents = useIntents({
    ...openViews,
    ...lists,
    ...goals,
    ...undo,
    ...persistence,
    dataLoaded,
    isVisibleForUser,
    meUserSyncId,
  })
  addTo(planner, intents, obsidianSync)
  const syncServer = useSyncServer(planner)
  useMcpBridge(planner)
  const ruzaUndo = useRuzaRecordUndo(planner)
  // Stands below `usePlannerSide`, which gives `isRemoteApply`. It is handed the lists with the
  // event notes laid over them.
  useRuzaLedgerRecorder({ ...shownLists, ...ruza, dataLoaded, enabled: settings.ruzaEnabled, isRemoteApply })
  // The inner `openViews` is a member with the two view modes from the settings. It is not the
  // result of `useOpenViews`, whose members are spread beside it.
  useMidnight({ ...openViews, currentTime, openViews: { desktop: settings.viewMode, mobile: settings.mobileViewMode } })
  const welcome = useWelcome(planner)
  useSettingsForm(planner)
  useInboxAutoArchive(planner)

  // `companion` is false outside a shell and while `eraseScope` is set, and `App` then renders no
  // companion. Besides all of `planner` it gets results that were never added to it, such as
  // weather and reminders. A new hook has to be named in one of the objects below, or the screens
  // don't get its members.
  return {
    // It takes the plans out of the shell when it goes: also before they are erased.
    companion:
      hasCompanion() &&
      !backups.eraseScope &&
      joined(planner, briefings, weather, welcome, reminders, focusScreens, managers, scheduling),
    app: joined(
      clock,
      { dataLoaded },
      settings,
      settingsScreens,
      updates,
      welcome,
      projectFilter,
      openViews,
      sounds,
      onboarding,
      tagFilter,
      weather,
      dailyContent,
      shownLists,
      undo,
      filters,
      statistics,
      dailyNotes,
      taskViews,
      dayFrames,
      taskMembers,
      dayLinks,
      pastDos,
      ruzaFocus,
      timeGrid,
      timelines,
      editing,
    ),
    sync: joined(
      {
        syncNotification,
        setSyncNotification,
        fetchPlannerSide,
        fetchWeather: weather.fetchWeather,
        fetchAllDailyContent: dailyContent.fetchAllDailyContent,
      },
      calendars,
      persistence,
      fileSync,
      rosterSync,
      syncServer,
      backups,
      intents,
      trmnl,
      todoist,
      obsidian,
      obsidianSync,
    ),
    feature: joined(
      household,
      ai,
      goals,
      goalsSpace,
      habits,
      routines,
      managers,
      frames,
      focusLog,
      dayDial,
      reminderSettings,
      focusScreens,
      reminders,
      weeklyReview,
      dayWindows,
      ruza,
      ruzaUndo,
      briefings,
      scheduling,
      frameNudge,
      subtaskRequests,
      weekInsights,
      voiceDialog,
    ),
  }
}

/**
 * Derived from what the hook returns, so there is no list of members to keep up by hand.
 */
type Planner = ReturnType<typeof usePlanner>
/** Screens find these in the first context and in the second. */
type PassedOn = 'autoBackupConfig' | 'setAutoBackupConfig' | 'fetchWeather' | 'fetchAllDailyContent'

/**
 * Declaration merging adds these types to the interface in that module. A member that a hook newly
 * returns is typed there as soon as its result is joined into one of the three objects.
 */
declare module '../core/contexts' {
  interface Members {
    app: Planner['app']
    sync: Planner['sync']
    feature: Planner['feature']
  }
}

/**
 * One element for the life of the module. When `App` renders again, React meets the same element
 * and skips the shell, apart from components that read a changed context. Made within `App`, it
 * would render anew with each tick of the clock.
 */
const appShell = <AppShell />
/**
 * The import sits in a function, so the companion is no part of the first load. `prepareApp`
 * fetches it ahead in a shell.
 */
const ShellCompanion = fetchedScreen(() => import('../companion/ShellCompanion'), 'ShellCompanion')
/**
 * `usePlanner` uses this from further up, which works because the hook runs only after the module
 * has been evaluated.
 */
const hasCompanion = () => isDesktopShell() || isNativeShell()

/** Fetches the parts of the program that the planner begins with in this window. */
export const prepareApp = () => Promise.all([fetchFirstScreens(), hasCompanion() && fetchAhead([ShellCompanion])])

export function App() {
  // The sync members are checked against those of the app, with the names in `PassedOn` as
  // exceptions, and the feature members against both. This happens in the type check and costs
  // nothing at run time.
  const { app, sync, feature, companion } = usePlanner()
  return (
    <AppProvider value={app}>
      <SyncProvider value={sync satisfies Beside<typeof app, PassedOn>}>
        <FeatureProvider value={feature satisfies Beside<typeof app & typeof sync>}>{appShell}</FeatureProvider>
      </SyncProvider>
      {companion && <ShellCompanion planner={companion} />}
    </AppProvider>
  )
}
