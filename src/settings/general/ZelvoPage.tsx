/*
 * Lets the user pick which page of the panel comes first, kept in the app context as 0 for habits
 * and 1 for goals.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { Setting } from '../SettingsGroup'

/** Which of the panel's two pages comes first. */
export function ZelvoPage({ hint }: { hint?: string }) {
  const { t } = useTranslation()
  const { zelvoPage, setZelvoPage } = useAppContext()
  const { habitsEnabled, goalsProjectsEnabled } = useFeatureContext()
  // With either feature off there are no longer two pages to put in order. The check comes after
  // the hooks, because flipping a feature must not change how many of them run.
  if (!habitsEnabled || !goalsProjectsEnabled) return null
  return (
    <Setting label={t('settings.zelvoDefault')} hint={hint}>
      <ChoiceBar
        look="segments"
        label={t('settings.zelvoDefault')}
        choices={[
          { value: 0, label: t('settings.zelvoDefaultHabits') },
          { value: 1, label: t('settings.zelvoDefaultGoals') },
        ]}
        value={zelvoPage}
        onChange={setZelvoPage}
      />
    </Setting>
  )
}
