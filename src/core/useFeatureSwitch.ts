import { useAppContext } from './contexts'

/** Switching on what is optional is one of the first steps. */
export function useFeatureSwitch(set: (isOn: boolean) => void) {
  const { markOnboardingStep } = useAppContext()
  return (isOn: boolean) => {
    set(isOn)
    if (isOn) markOnboardingStep('hasEnabledOptionalFeature')
  }
}
