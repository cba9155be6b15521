import { useCommands, useSharedState } from './members'
import { jsonSlice, type StoredSlice } from './storedSlice'

const nothingDone = {
  hasAddedInboxTask: false,
  hasAddedScheduledTask: false,
  hasDraggedToTimeline: false,
  hasAddedDeadline: false,
  hasSetPriority: false,
  hasAddedNotes: false,
  hasUsedTags: false,
  hasUsedActionButtons: false,
  hasCompletedTask: false,
  hasSetupSync: false,
  hasCreatedRecurring: false,
  hasSetupRoutines: false,
  hasUsedFocusMode: false,
  hasEnabledOptionalFeature: false,
}

/** What the user has done at least once. */
export type OnboardingProgress = typeof nothingDone
export type OnboardingStep = keyof OnboardingProgress

/** The welcome screens, and the first steps that the getting-started card ticks off. */
export function useOnboarding() {
  const [showWelcome, setShowWelcome] = useSharedState(false)
  const [gettingStartedDismissed, setGettingStartedDismissed] = useSharedState(false)
  const [onboardingComplete, setOnboardingComplete] = useSharedState(false)
  const [onboardingProgress, setOnboardingProgress] = useSharedState(nothingDone)
  const commands = useCommands({
    markOnboardingStep: (step: OnboardingStep) =>
      setOnboardingProgress(progress => (progress[step] ? progress : { ...progress, [step]: true })),
  })
  const dismissedSlice: StoredSlice = {
    ...jsonSlice('gettingStartedDismissed', setGettingStartedDismissed, { deviceOnly: true }),
    // That the card was dismissed is never stored as false: whoever shows the card again removes the key.
    text: (isDismissed = setGettingStartedDismissed.now()) => (isDismissed ? 'true' : null),
    load: text => setGettingStartedDismissed(text === 'true'),
    clear: () => setGettingStartedDismissed(false),
  }
  return {
    showWelcome,
    setShowWelcome,
    gettingStartedDismissed,
    setGettingStartedDismissed,
    onboardingComplete,
    setOnboardingComplete,
    onboardingProgress,
    setOnboardingProgress,
    ...commands,
    slices: [dismissedSlice, jsonSlice('onboardingProgress', setOnboardingProgress, { deviceOnly: true })],
  }
}
