import type { ParseKeys } from 'i18next'
import { type DesktopView, type PhoneView, useAppContext, type ViewScope, visibleViewsOf } from '../../core'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { Setting } from '../SettingsGroup'

interface ViewToggleListProps {
  scope: ViewScope
  views: (DesktopView | PhoneView)[]
  labels: Partial<Record<DesktopView | PhoneView, ParseKeys>>
  heading?: string
  hasHint?: boolean
}

/** Which views this device offers. The last one that is listed and on stays on. */
export function ViewToggleList({ scope, views, labels, heading, hasHint }: ViewToggleListProps) {
  const { t } = useTranslation()
  const { hiddenViews, setViewHidden } = useAppContext()
  const shown = visibleViewsOf(views, hiddenViews[scope])
  const label = heading ?? t('settings.viewsOnDevice')
  return (
    <Setting label={label} hint={hasHint ? t('settings.viewsOnDeviceHint') : undefined}>
      <fieldset
        // Narrower than `field-columns`: the names are short, and a small tablet has room for two.
        className="grid min-w-0 grid-cols-[repeat(auto-fit,minmax(max(8.5rem,40%),1fr))] gap-x-6"
      >
        <legend className="sr-only">{label}</legend>
        {views.map(view => {
          const isOn = shown.includes(view)
          return (
            <Switch
              key={view}
              label={t(labels[view] ?? 'common.timeline')}
              checked={isOn}
              disabled={isOn && shown.length === 1}
              onChange={on => setViewHidden(scope, view, !on)}
            />
          )
        })}
      </fieldset>
    </Setting>
  )
}
