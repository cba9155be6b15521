import { pageParameters, type SharedSetter, useCommands } from '../../core'
import type { MobileSettingsView } from '../../settings/useSettingsScreens'
import type { PhoneTab } from './useOpenViews'

interface ManagersInput {
  isMobile: boolean
  setMobileActiveTab: SharedSetter<PhoneTab>
  setMobileSettingsView: SharedSetter<MobileSettingsView>
  setHabitsEnabled: SharedSetter<boolean>
  setShowHabitModal: SharedSetter<boolean>
  setRoutinesEnabled: SharedSetter<boolean>
  setShowRoutinesDashboard: SharedSetter<boolean>
  markOnboardingStep(step: 'hasEnabledOptionalFeature'): void
}

/** Only the classic layout has the settings as a tab. */
const hasTabs = pageParameters.layout === 'classic'

/** Opens what features are managed in: a dialog at the desk, a page of the settings on a phone. Whoever asks wants them on. */
export function useManagers(input: ManagersInput) {
  function open(view: 'habits' | 'routines', setEnabled: SharedSetter<boolean>, setShown: SharedSetter<boolean>) {
    setEnabled(true)
    input.markOnboardingStep('hasEnabledOptionalFeature')
    if (!(input.isMobile && hasTabs)) return setShown(true)
    input.setMobileSettingsView(view)
    input.setMobileActiveTab('settings')
  }
  return useCommands({
    openHabits: () => open('habits', input.setHabitsEnabled, input.setShowHabitModal),
    openRoutines: () => open('routines', input.setRoutinesEnabled, input.setShowRoutinesDashboard),
  })
}
