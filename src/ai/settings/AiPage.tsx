/*
 * Draws the AI settings: a main switch and, while it is on, the provider, the model, a connection
 * test and a switch for each feature. All of it shows the shared aiConfig, and there is no step
 * for saving. The switches write through functions of the latest config, so changes in quick
 * succession build on one another. Turning the main switch off hides the rest but leaves the
 * choice of features as it was.
 */
import type { ParseKeys } from 'i18next'
import {
  CalendarCheck,
  CalendarClock,
  CalendarPlus,
  Frame,
  ListTree,
  type LucideIcon,
  Mic,
  Moon,
  Sunrise,
  Timer,
} from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import type { AiFeature } from '../aiConfig'
import { ConnectionTest } from './ConnectionTest'
import { ModelField } from './ModelField'
import { ProviderFields } from './ProviderFields'

/** In the order in which they are shown. */
const switches: { feature: AiFeature; label: ParseKeys; Icon: LucideIcon }[] = [
  { feature: 'voiceTaskInput', label: 'settings.aiVoiceTaskInput', Icon: Mic },
  { feature: 'morningSummary', label: 'settings.aiMorningSummary', Icon: Sunrise },
  { feature: 'eveningReflection', label: 'settings.aiEveningReflection', Icon: Moon },
  { feature: 'durationEstimate', label: 'settings.aiDurationEstimates', Icon: Timer },
  { feature: 'frameNudge', label: 'settings.aiFrameNudges', Icon: Frame },
  { feature: 'aiReschedule', label: 'settings.aiReschedule', Icon: CalendarClock },
  { feature: 'aiSubtasks', label: 'settings.aiSubtasks', Icon: ListTree },
  { feature: 'weeklySummary', label: 'settings.aiWeeklySummary', Icon: CalendarCheck },
  { feature: 'smartScheduling', label: 'settings.aiSmartScheduling', Icon: CalendarPlus },
]

/** Which model the planner may ask, and for what. Each change counts at once. */
export function AiPage({ place }: { place: 'dialog' | 'phone' }) {
  const { t } = useTranslation()
  const { markOnboardingStep } = useAppContext()
  // A feature's switch copies the config and its `features` and replaces a single entry, so the
  // other features and the provider's settings stay untouched.
  const { aiConfig, setAiConfig } = useFeatureContext()
  // A feature without an entry in `features` shows as off, since its switch tests for exactly
  // true. `provider` serves as the key of ModelField: another provider mounts that field anew, and
  // nothing it held for the former one carries over.
  const { enabled, provider, features } = aiConfig

  // The parameter hides the outer `enabled`: here it is the new value, not the one shown. Only
  // turning on counts as an onboarding step; turning off doesn't take it back.
  function switchOn(enabled: boolean) {
    setAiConfig(config => ({ ...config, enabled }))
    if (enabled) markOnboardingStep('hasEnabledOptionalFeature')
  }
  return (
    <section className="grid grid-cols-1 gap-4">
      <p className="text-sm text-soft">{t('settings.aiByoApiKey')}</p>
      <Switch label={t('settings.enableAIFeatures')} checked={enabled} onChange={switchOn} />
      {enabled && (
        <>
          <ProviderFields />
          <ModelField key={provider} isShort={place === 'phone'} />
          <ConnectionTest />
          <fieldset className="border-t pt-4">
            <legend className="sr-only">{t('settings.aiFeaturesList')}</legend>
            <p className="text-sm text-soft" aria-hidden>
              {t('settings.aiFeaturesList')}
            </p>
            {switches.map(({ feature, label, Icon }) => (
              <Switch
                key={feature}
                icon={<Icon size={18} className="shrink-0 text-soft" />}
                label={t(label)}
                checked={features[feature] === true}
                onChange={isOn =>
                  setAiConfig(config => ({ ...config, features: { ...config.features, [feature]: isOn } }))
                }
              />
            ))}
          </fieldset>
        </>
      )}
    </section>
  )
}
