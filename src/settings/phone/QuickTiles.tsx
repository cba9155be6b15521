import { CalendarDays, Clock, Goal, type LucideIcon, Moon, Sun, Volume2, VolumeX } from 'lucide-react'
import { useAppContext, useContexts, useFeatureContext, useFeatureSwitch } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import type { SettingsPage } from '../settingsPage'

interface TileProps {
  Icon: LucideIcon
  /** Tells the present state in words. */
  label: string
  /** For what is on or off. */
  isOn?: boolean
  onPress(): void
}

const Tile = ({ Icon, label, isOn, onPress }: TileProps) => (
  <button
    type="button"
    aria-pressed={isOn}
    onClick={onPress}
    className="grid min-h-20 grid-cols-[minmax(min-content,calc(100%-0.625rem))] place-content-center justify-items-center gap-1.5 rounded-lg bg-surface px-0.75 py-2 text-center text-sm/5 text-balance shadow-card active:bg-well"
  >
    <Icon size={22} className={isOn ? 'text-green' : 'text-soft'} />
    {label}
  </button>
)

/** The settings that change often, one press each, and the features with a page of their own. */
export function QuickTiles({ pages }: { pages: SettingsPage[] }) {
  const { t } = useTranslation()
  const { use24HourClock, setUse24HourClock, weekStartDay, setWeekStartDay } = useAppContext()
  const { soundEnabled, setSoundEnabled, darkMode, setDarkMode } = useAppContext()
  const { goalsProjectsEnabled, setGoalsProjectsEnabled } = useFeatureContext()
  const contexts = useContexts()
  const switchGoals = useFeatureSwitch(setGoalsProjectsEnabled)
  return (
    // Three to a row, fewer where the text is large; a column is as wide as its longest word.
    <div className="grid grid-cols-1 gap-2 @min-[13rem]:grid-cols-[repeat(2,minmax(min-content,1fr))] @min-[18rem]:grid-cols-[repeat(3,minmax(min-content,1fr))]">
      <Tile
        Icon={Clock}
        label={t(use24HourClock ? 'settings.clock24h' : 'settings.clock12h')}
        onPress={() => setUse24HourClock(!use24HourClock)}
      />
      <Tile
        Icon={CalendarDays}
        label={t(weekStartDay === 0 ? 'settings.weekStartSun' : 'settings.weekStartMon')}
        onPress={() => setWeekStartDay(weekStartDay === 0 ? 1 : 0)}
      />
      <Tile
        Icon={soundEnabled ? Volume2 : VolumeX}
        label={t(soundEnabled ? 'settings.soundOn' : 'settings.soundOff')}
        isOn={soundEnabled}
        onPress={() => setSoundEnabled(!soundEnabled)}
      />
      {/* As in the header: it names the look that a press leads to. */}
      <Tile
        Icon={darkMode ? Sun : Moon}
        label={t(darkMode ? 'settings.lightMode' : 'settings.darkMode')}
        onPress={() => setDarkMode(!darkMode)}
      />
      <Tile
        Icon={Goal}
        label={t(goalsProjectsEnabled ? 'settings.goalsOn' : 'settings.goalsOff')}
        isOn={goalsProjectsEnabled}
        onPress={() => switchGoals(!goalsProjectsEnabled)}
      />
      {pages.map(({ Icon, phone }) => {
        const tile = phone?.tile?.(contexts)
        return (
          tile && (
            <Tile
              key={phone?.view}
              Icon={Icon}
              label={t(tile.label)}
              isOn={tile.isOn}
              onPress={() => contexts.app.setMobileSettingsView(phone?.view ?? 'main')}
            />
          )
        )
      })}
    </div>
  )
}
