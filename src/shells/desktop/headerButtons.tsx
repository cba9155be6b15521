/*
 * Defines the header's tools as components and lists them in display order. Each reads its own
 * state from the context, so the list can be rendered without props.
 */
import { CircleHelp, Moon, Sun } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { IconButton } from '../../ui/IconButton'

/**
 * Label and icon show the mode that a press leads to, not the present one.
 */
function ThemeButton() {
  const { t } = useTranslation()
  const { darkMode, setDarkMode } = useAppContext()
  return (
    <IconButton label={t(darkMode ? 'settings.lightMode' : 'settings.darkMode')} onClick={() => setDarkMode(!darkMode)}>
      {darkMode ? <Sun size={20} /> : <Moon size={20} />}
    </IconButton>
  )
}

function HelpButton() {
  const { t } = useTranslation()
  const { setShowHelpModal } = useAppContext()
  return (
    <IconButton label={t('app.helpFeedback')} onClick={() => setShowHelpModal(true)}>
      <CircleHelp size={20} />
    </IconButton>
  )
}

/** The tools of both header bars, from the left. */
export const headerButtons = [ThemeButton, HelpButton]
