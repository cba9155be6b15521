/*
 * Draws a mark as a small coloured dot that pulses while busy; only with a label does it get an
 * image role, a name and a tooltip.
 */
import { useTranslation } from '../ui/useTranslation'
import type { SettingsMark } from './settingsPage'

const colors: Record<SettingsMark['color'], string> = {
  green: 'bg-green',
  blue: 'bg-accent',
  red: 'bg-red',
  purple: 'bg-purple',
  amber: 'bg-gold',
}

export function SettingsMarkDot({ color, isBusy, label }: SettingsMark) {
  const { t } = useTranslation()
  return (
    <span
      {...(label && { role: 'img', 'aria-label': t(label), title: t(label) })}
      className={`size-2.5 shrink-0 rounded-full ${colors[color]} ${isBusy ? 'animate-pulse' : ''}`}
    />
  )
}
