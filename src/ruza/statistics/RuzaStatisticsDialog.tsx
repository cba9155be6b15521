/*
 * Shows the statistics of one chosen scope in a sheet or a dialog, depending on the layout. The
 * scope is state of the outer component: a tab sets it, useScopeFigures answers with dates and a
 * summary, and both the subtitle and the panel follow from that answer. Until the figures are
 * there, subtitle and content fall back to loading states. Tabs and panel refer to each other
 * through ids built from one panelId.
 */
import { useId, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { BottomSheet } from '../../ui/BottomSheet'
import { Dialog } from '../../ui/Dialog'
import { onTabKeys } from '../../ui/tabKeys'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { LedgerLoading } from '../LedgerStatus'
import type { RuzaScopeReport } from './mergeReports'
import { RuzaStatisticsPanel } from './RuzaStatisticsPanel'
import { type StatisticsScope, statisticsScopes } from './scopes'
import { useScopeFigures } from './useRuzaStatisticsData'

/** The figures of the selected day, its week, its month and of all time; on phones in a sheet. */
export function RuzaStatisticsDialog({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { isPhoneLayout } = useAppContext()
  const [scope, setScope] = useState<StatisticsScope>('day')
  const figures = useScopeFigures(scope)
  const panelId = useId()

  // The Set folds the first and the last date into one when the scope holds a single day, which
  // then reads as one date and not as a range from itself to itself.
  const dates = figures ? [...new Set([figures.dates[0], figures.dates.at(-1)])] : []
  const range = dates.map(date =>
    formatDateForLocale(dayAtNoon(date ?? ''), { year: 'numeric', month: 'short', day: 'numeric' }, language),
  )
  // Shared by both frames, so that sheet and dialog can't drift apart in title, range or closing.
  const frame = {
    title: t('ruza.statistics.title'),
    subtitle: range.join(' – ') || t('common.loading'),
    closeLabel: t('common.close'),
    holdsKeys: true,
    onClose,
  }
  const content = (
    <>
      <ScopeTabs scope={scope} onChange={setScope} panelId={panelId} />
      <div
        id={panelId}
        role="tabpanel"
        aria-labelledby={`${panelId}-${scope}`}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is read and scrolled by keys
        tabIndex={0}
        // On desks the tabs stay in their place, however much there is beneath them.
        className={`rounded-sm pt-4 ${isPhoneLayout ? '' : 'min-h-[calc(100dvh-12rem)]'}`}
      >
        <ScopeContent scope={scope} summary={figures?.summary} />
      </div>
    </>
  )
  return isPhoneLayout ? (
    <BottomSheet historyKey="ruzaStatisticsSheet" {...frame}>
      {content}
    </BottomSheet>
  ) : (
    <Dialog wide focusesClose {...frame}>
      {content}
    </Dialog>
  )
}

interface ScopeContentProps {
  scope: StatisticsScope
  summary: RuzaScopeReport | undefined
}

function ScopeContent({ scope, summary }: ScopeContentProps) {
  const { t } = useTranslation()
  const { ruzaLoaded } = useFeatureContext()
  if (!ruzaLoaded || !summary) return <LedgerLoading failure="ruza.statistics.unavailable" />
  const { invalidCount, native, groupCount, doCount } = summary
  // Unreadable records count as content: with invalidCount at 1 and all else at 0 the panel still
  // appears, and its warning with it.
  const isEmpty = !(invalidCount || native.total || groupCount || doCount)
  return (
    <>
      {isEmpty ? (
        <p className="pt-12 text-center text-soft">{t('ruza.statistics.empty')}</p>
      ) : (
        <RuzaStatisticsPanel summary={summary} />
      )}
      {scope === 'allTime' && <p className="pt-6 text-sm text-soft">{t('ruza.statistics.allTimeScope')}</p>}
    </>
  )
}

interface ScopeTabsProps {
  scope: StatisticsScope
  onChange(scope: StatisticsScope): void
  panelId: string
}

/**
 * Just the selected tab is in the tab order, the others have a tabIndex of -1, and keys pressed on
 * the list go to onTabKeys. The ids of the buttons must keep the form that the panel's
 * aria-labelledby uses, or the panel loses its name.
 */
function ScopeTabs({ scope, onChange, panelId }: ScopeTabsProps) {
  const { t } = useTranslation()
  return (
    <div
      role="tablist"
      aria-label={t('ruza.statistics.title')}
      className="sticky top-0 z-10 flex border-b bg-surface"
      onKeyDown={onTabKeys}
    >
      {statisticsScopes.map(name => (
        <button
          key={name}
          id={`${panelId}-${name}`}
          type="button"
          role="tab"
          aria-selected={name === scope}
          aria-controls={panelId}
          tabIndex={name === scope ? 0 : -1}
          title={name === 'allTime' ? t('ruza.statistics.allTimeScope') : undefined}
          data-ruza-statistics-scope={name}
          onClick={() => onChange(name)}
          className="-mb-px min-h-touch grow border-b-2 border-transparent px-1 text-soft -outline-offset-2 hover:text-ink aria-selected:border-accent aria-selected:font-medium aria-selected:text-accent"
        >
          {t(`ruza.statistics.${name}`)}
        </button>
      ))}
    </div>
  )
}
