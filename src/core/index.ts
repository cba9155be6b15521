// What features build on. Nothing here may import a feature: App and what belongs to it alone stay out.

export { useAppContext, useAppPart, useFeatureContext, useSyncContext } from './contexts'
export { addDeepLinkRoutes, type LinkParameters } from './deepLinks'
export { useWindowWidth } from './devices'
export { readFeatureSwitch } from './featureSwitch'
export { type ForegroundTrigger, onForeground } from './foreground'
export { jsonText } from './jsonText'
export {
  createMembers,
  type SharedSetter,
  useCommands,
  useSharedState,
  useWatchableState,
  useWatched,
  useWatchedPart,
} from './members'
export { isPageBusy, reportBusy, whenIdle } from './pageBusy'
export { fromSync, jsonSlice, parseLike, type StoredSlice, textSlice } from './storedSlice'
export { anchoredScrollTop, clampTimelineZoom, timelineZoomFor, wheelZoomSteps } from './timelineZoom'
export type { PlayUISound, UISound } from './uiSounds'
export { useClockOn } from './useClockOn'
export type { OnboardingProgress, OnboardingStep } from './useOnboarding'
export type { UndoToast } from './useUndoRedo'
export {
  type DesktopView,
  desktopCycleList,
  desktopViewLabelKeys,
  nextViewInCycle,
  type PhoneView,
  phoneCycleList,
  phoneViewLabelKeys,
  viewShortcutKeys,
} from './views'
