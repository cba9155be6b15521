/*
 * Binds a bar of light, dark and system straight to the theme in `useCalm`. It holds no state, so
 * the settings panel and the appearance dialog show the same choice. `className` lets each place
 * set its own spacing.
 */
import { Monitor, Moon, Sun } from 'lucide-react'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useCalm } from '../useCalm'

/** Chooses the colours of the whole application. */
export function ThemeSwitch({ className }: { className?: string }) {
  const { theme, setTheme } = useCalm()
  return (
    <ChoiceBar
      label="系统颜色"
      choices={[
        { value: 'light', label: '浅色', icon: <Sun size={18} aria-hidden /> },
        { value: 'dark', label: '深色', icon: <Moon size={18} aria-hidden /> },
        { value: 'system', label: '跟随系统', icon: <Monitor size={18} aria-hidden /> },
      ]}
      look="segments"
      value={theme}
      onChange={setTheme}
      className={className}
    />
  )
}
