/*
 * Shows one feature's settings beneath a header button that opens and closes them. Whether it is
 * open is kept in the app context under the section's name, not in this component. The page is
 * mounted only while open, so local state inside it is gone after closing.
 */
import { ChevronDown } from 'lucide-react'
import { useAppContext, useContexts } from '../core'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useTranslation } from '../ui/useTranslation'
import { PageBody } from './PageBody'
import { SettingsMarkDot } from './SettingsMarkDot'
import type { SettingsPage } from './settingsPage'

/**
 * The section name is required because the collapsed state is looked up and toggled by it.
 */
interface SettingsSectionProps {
  page: SettingsPage & Required<Pick<SettingsPage, 'section'>>
}

/** A feature's settings in the dialog: a header that opens them. */
export function SettingsSection({ page: { title, Icon, mark, Mark, section, Page } }: SettingsSectionProps) {
  const { t } = useTranslation()
  const { collapsedSettings, toggleSettingsSection } = useAppContext()
  const dot = mark?.(useContexts())
  // A section without an entry counts as open, since undefined is negated to true.
  const isOpen = !collapsedSettings[section]
  return (
    <section {...useKeptFocus('h3 button')}>
      <h3>
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => toggleSettingsSection(section)}
          className="flex min-h-touch w-full items-center gap-2 rounded-md text-left font-semibold hover:bg-well"
        >
          <Icon size={18} className="shrink-0 text-soft" />
          <span className="grow">{t(title)}</span>
          {dot && <SettingsMarkDot {...dot} />}
          {Mark && <Mark />}
          <ChevronDown size={18} className={`shrink-0 text-soft transition-transform ${isOpen ? 'rotate-180' : ''}`} />
        </button>
      </h3>
      {isOpen && (
        <div className="pt-2 pb-4">
          <PageBody Page={Page} place="dialog" />
        </div>
      )}
    </section>
  )
}
