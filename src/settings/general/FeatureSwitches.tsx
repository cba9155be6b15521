/*
 * Renders the settings switches that turn optional parts of the app on and off. Each component
 * reads a flag and its setter from a context and holds no state of its own, so a flip shows once
 * the context value changes. Goals, routines and habits use the feature context and send their
 * setters through useFeatureSwitch; the experimental flags use the app context and pass its
 * setters directly.
 */
import { useAppContext, useFeatureContext, useFeatureSwitch } from '../../core'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'

export function GoalsSwitch() {
  const { t } = useTranslation()
  const { goalsProjectsEnabled, setGoalsProjectsEnabled } = useFeatureContext()
  // useFeatureSwitch is a hook although it is called inside the JSX, so it has to run on every
  // render; putting the Switch behind a condition would break React's hook order.
  return (
    <SettingsGroup title={t('settings.goalsProjects')}>
      <Switch
        label={t('settings.enableGoalsProjects')}
        checked={goalsProjectsEnabled}
        onChange={useFeatureSwitch(setGoalsProjectsEnabled)}
      />
    </SettingsGroup>
  )
}

export function RoutinesSwitch() {
  const { t } = useTranslation()
  const { routinesEnabled, setRoutinesEnabled } = useFeatureContext()
  return (
    <SettingsGroup title={t('settings.routines')}>
      <Switch
        label={t('settings.enableRoutines')}
        checked={routinesEnabled}
        onChange={useFeatureSwitch(setRoutinesEnabled)}
      />
    </SettingsGroup>
  )
}

export function HabitsSwitch() {
  const { t } = useTranslation()
  const { habitsEnabled, setHabitsEnabled } = useFeatureContext()
  return (
    <SettingsGroup title={t('settings.habitTracking')}>
      <Switch
        label={t('settings.enableHabitTracking')}
        checked={habitsEnabled}
        onChange={useFeatureSwitch(setHabitsEnabled)}
      />
    </SettingsGroup>
  )
}

/**
 * Takes its hint from outside because the two experimental groups explain the same flag with
 * different texts.
 */
function RuzaSwitch({ hint }: { hint: string }) {
  const { t } = useTranslation()
  const { ruzaEnabled, setRuzaEnabled } = useAppContext()
  return <Switch label={t('settings.enableRuza')} hint={hint} checked={ruzaEnabled} onChange={setRuzaEnabled} />
}

/** What is still being built. */
export function ExperimentalSwitches() {
  const { t } = useTranslation()
  const { aspireEnabled, setAspireEnabled } = useAppContext()
  return (
    <SettingsGroup title={t('settings.experimental')} hint={t('settings.experimentalHint')}>
      <RuzaSwitch hint={t('settings.enableRuzaHint')} />
      <Switch
        label={t('settings.enableAspire')}
        hint={t('settings.enableAspireHint')}
        checked={aspireEnabled}
        onChange={setAspireEnabled}
      />
    </SettingsGroup>
  )
}

/** Phones have no room for the others. */
export function PhoneExperimentalSwitch() {
  const { t } = useTranslation()
  return (
    <SettingsGroup title={t('settings.experimental')}>
      <RuzaSwitch hint={t('settings.enableRuzaHintPhone')} />
    </SettingsGroup>
  )
}
