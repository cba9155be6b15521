import type { SettingsMark } from './settingsPage'

const colors: Record<SettingsMark['color'], string> = {
  green: 'bg-green',
  blue: 'bg-accent',
  red: 'bg-red',
  purple: 'bg-purple',
  amber: 'bg-gold',
}

export const SettingsMarkDot = ({ color, isBusy }: SettingsMark) => (
  <span className={`size-2.5 shrink-0 rounded-full ${colors[color]} ${isBusy ? 'animate-pulse' : ''}`} />
)
