import { Suspense } from 'react'
import { ErrorBoundary } from '../ui/ErrorBoundary'
import { useTranslation } from '../ui/useTranslation'
import type { SettingsPage, SettingsPlace } from './settingsPage'

/** A feature's own settings. When they fail, such as for want of a network, the others stay usable. */
export function PageBody({ Page, place }: Pick<SettingsPage, 'Page'> & { place: SettingsPlace }) {
  const { t } = useTranslation()
  return (
    <ErrorBoundary fallback={() => <p role="alert">{t('errorBoundary.title')}</p>}>
      <Suspense>
        <Page place={place} />
      </Suspense>
    </ErrorBoundary>
  )
}
