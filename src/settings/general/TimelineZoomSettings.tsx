/*
 * Shows one zoom select for each view in its list, reading the factors from the app context and
 * writing a pick back for that view alone.
 */
import { desktopViewLabelKeys, timelineZoomFor, timelineZoomLevels, useAppContext } from '../../core'
import { formatPercent } from '../../lib/localeText'
import { SelectField } from '../../ui/SelectField'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'

export function TimelineZoomSettings() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { timelineZooms, setTimelineZoom, ruzaEnabled } = useAppContext()
  // The ruza view is offered only while its switch is on. The const assertions keep the names as
  // literal types instead of widening them to string.
  const views = ['multi', 'week', ...(ruzaEnabled ? (['ruza'] as const) : [])] as const
  // Factors are plain multipliers that are shown as percentages: 1.5 would be labelled as 150
  // percent, while the value of the choice stays 1.5.
  return (
    <SettingsGroup title={t('timelineZoom.label')} hint={t('timelineZoom.hint')}>
      <div className="grid grid-cols-2 gap-3">
        {views.map(view => (
          <SelectField
            key={view}
            label={t(desktopViewLabelKeys[view])}
            choices={timelineZoomLevels(view).map(factor => ({
              value: factor,
              label: formatPercent(factor * 100, language),
            }))}
            value={timelineZoomFor(timelineZooms, view)}
            onChange={event => setTimelineZoom(view, Number(event.target.value))}
          />
        ))}
      </div>
    </SettingsGroup>
  )
}
