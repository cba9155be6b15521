/*
 * Draws a labelled switch whose changes pass through `useFeatureSwitch` before they reach
 * `onChange`. The heading is there for screen readers only, which can jump to it.
 */
import { useFeatureSwitch } from '../core'
import { Switch } from '../ui/Switch'

interface FeatureSwitchProps {
  label: string
  isOn: boolean
  onChange(isOn: boolean): void
}

/** At the head of a feature's page on the phone. */
export function FeatureSwitch({ label, isOn, onChange }: FeatureSwitchProps) {
  const switchFeature = useFeatureSwitch(onChange)
  return (
    <div className="rounded-lg bg-surface px-4 py-1 font-medium shadow-card">
      <h2 className="sr-only">{label}</h2>
      <Switch label={label} checked={isOn} onChange={switchFeature} />
    </div>
  )
}
