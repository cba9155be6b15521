// What features build on.

export { readChoice, storeChoice, storeWaitingChoices, useHasWaitingChoices } from './choices'
export { type Contexts, useAppContext, useAppPart, useContexts, useFeatureContext, useSyncContext } from './contexts'
export { addDeepLinkRoutes, followDeepLink, type LinkParameters } from './deepLinks'
export { useWindowWidth } from './devices'
export { readFeatureSwitch } from './featureSwitch'
export { fetchedScreen } from './fetchedScreen'
export { type ForegroundTrigger, onForeground, useForegroundResync } from './foreground'
export { jsonText } from './jsonText'
export {
  createMembers,
  memberSetter,
  NextFrame,
  type SharedSetter,
  useCommands,
  useSharedState,
  useWatchableState,
  useWatched,
  useWatchedPart,
  type Watchable,
} from './members'
export { type MergeRules, mergeLists, mergeMaps, same } from './mergeChanges'
export { type OpenViews, readMidnightViews, useHandedState } from './midnight'
export type { SyncNotification, UndoToast } from './notices'
export { holdReload, isPageBusy, isPageUsed, isReloadHeld, reportBusy, uncoverPage, whenIdle } from './pageBusy'
export { type PageParameters, pageParameters } from './pageParameters'
export { RestingSpace } from './RestingSpace'
export { recordPresence } from './recordPresence'
export { pushAndroidAppLocale } from './shellLanguage'
export { stampedSetter } from './stampedSetter'
export {
  fromEvent,
  fromHistory,
  fromSync,
  isFromEvent,
  isFromSync,
  isUndone,
  jsonSlice,
  markUndone,
  parseLike,
  type StoredSlice,
  textSlice,
} from './storedSlice'
export {
  anchoredScrollTop,
  clampTimelineZoom,
  normalizeTimelineZooms,
  type TimelineZoomMap,
  timelineZoomFor,
  timelineZoomLevels,
  wheelZoomSteps,
  withTimelineZoom,
} from './timelineZoom'
export { changeUiLanguage, i18n, translateOr } from './translation'
export { languageDisplayName, languageNames, resolveUiLanguage, supportedLanguages } from './uiLanguages'
export type { PlayUISound, UISound } from './uiSounds'
export { changeUnsentUser } from './unsentOfUser'
export { useBusyWhile } from './useBusyWhile'
export { useClockOn } from './useClockOn'
export { useCrashCopy } from './useCrashCopy'
export { useFeatureSwitch } from './useFeatureSwitch'
export { type PassingFields, useKeptForm, useKeptHandover } from './useKeptForm'
export { useLeaveQuestion } from './useLeaveQuestion'
export { useMomentText } from './useMomentText'
export type { OnboardingProgress, OnboardingStep } from './useOnboarding'
export { secretsSealed, useSealedText } from './useSealedText'
export { UnsentOwner, useUnsentKey, useUnsentText } from './useUnsentText'
export {
  type DesktopView,
  desktopCycleList,
  desktopViewLabelKeys,
  desktopViews,
  firstVisibleView,
  type HiddenViews,
  narrowViews,
  nextViewInCycle,
  normalizeHiddenViews,
  type PhoneView,
  phoneCycleList,
  phoneViewLabelKeys,
  phoneViews,
  pickAllowedView,
  type ViewScope,
  viewShortcutKeys,
  viewsWithFeatureOn,
  visibleViewsOf,
  withGatedViewsHidden,
  withViewHidden,
} from './views'
