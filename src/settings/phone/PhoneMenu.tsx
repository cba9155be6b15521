/*
 * Builds the phone's settings menu: a notice about the time zone, quick tiles, and groups of rows
 * that open a page or act at once. The pages come in already filtered by PhoneSettings, and the
 * phone entry of each decides in which group it lands and which view it opens. Opening a page just
 * sets the mobile view in the app context; PhoneSettings reads it and hides the menu behind the
 * page.
 */
import { ChevronRight, CircleHelp, type LucideIcon, RefreshCw, SlidersHorizontal } from 'lucide-react'
import type { ComponentType, ReactNode } from 'react'
import { calendarSyncMark } from '../../calendars'
import { useAppContext, useContexts } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsMarkDot } from '../SettingsMarkDot'
import type { SettingsMark, SettingsPage } from '../settingsPage'
import { TimeZoneNotice } from '../TimeZoneNotice'
import { QuickTiles } from './QuickTiles'

interface RowProps {
  Icon: LucideIcon
  label: string
  /**
   * Data for a dot, worked out by the menu; Mark below is a component that renders its own content
   * instead.
   */
  mark?: SettingsMark | null
  Mark?: ComponentType
  /** For what is done at once, and opens no page. */
  isRunning?: boolean
  onPress(): void
}

/**
 * isRunning has three states: undefined is a row without a running state, which gets a chevron;
 * false is an action that is ready; true is one under way, with a spinning icon and no click
 * handler. With aria-disabled instead of disabled, the button can keep the focus while the action
 * runs.
 */
const Row = ({ Icon, label, mark, Mark, isRunning, onPress }: RowProps) => (
  <button
    type="button"
    aria-disabled={isRunning}
    onClick={isRunning ? undefined : onPress}
    className="flex min-h-12 w-full items-center gap-3 px-4 text-left active:bg-well aria-disabled:text-soft"
  >
    <Icon size={20} className={`shrink-0 text-soft ${isRunning ? 'motion-safe:animate-spin' : ''}`} />
    <span className="grow">{label}</span>
    {mark && <SettingsMarkDot {...mark} />}
    {Mark && <Mark />}
    {isRunning === undefined && <ChevronRight size={18} className="shrink-0 text-soft" />}
  </button>
)

const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-1 gap-2">
    <h2 className="px-1 text-sm font-semibold text-soft">{title}</h2>
    <div className="ruled overflow-hidden rounded-lg bg-surface shadow-card">{children}</div>
  </section>
)

/** The first page of the phone's settings. */
export function PhoneMenu({ pages }: { pages: SettingsPage[] }) {
  const { t } = useTranslation()
  const { setMobileSettingsView, setShowHelpModal } = useAppContext()
  const contexts = useContexts()
  // A page with no phone entry or with another group yields an empty array, which flatMap drops,
  // so the rows keep the order of the pages.
  const rowsOf = (group: 'sync' | 'more') =>
    pages.flatMap(({ title, Icon, mark, Mark, phone }) =>
      phone?.group === group
        ? [
            <Row
              key={phone.view}
              Icon={Icon}
              label={t(title)}
              mark={mark?.(contexts)}
              Mark={Mark}
              onPress={() => setMobileSettingsView(phone.view)}
            />,
          ]
        : [],
    )
  const { isSyncing, syncAll } = contexts.sync
  const calendarMark = calendarSyncMark(contexts.sync)
  const syncRows = rowsOf('sync')
  // The calendar row comes from no page, so it is added by hand, in front, and only when
  // calendarSyncMark gives a mark. unshift changes just the array that rowsOf has made for this
  // render.
  if (calendarMark) {
    syncRows.unshift(
      <Row
        key="calendars"
        Icon={RefreshCw}
        label={t('settings.syncCalendars')}
        mark={calendarMark}
        isRunning={isSyncing}
        onPress={() => syncAll()}
      />,
    )
  }
  // The sync group is left out when it has no rows; the other one always has app settings and
  // help. The notice's button leads to the app settings, where the home time zone is set.
  return (
    <div className="@container grid grid-cols-1 gap-6">
      <TimeZoneNotice>
        <Button look="text" className="-ml-4 text-left" onClick={() => setMobileSettingsView('app')}>
          {t('settings.fixInAppSettings')}
        </Button>
      </TimeZoneNotice>
      <QuickTiles pages={pages} />
      {syncRows.length > 0 && <Group title={t('settings.sync')}>{syncRows}</Group>}
      <Group title={t('settings.more')}>
        <Row Icon={SlidersHorizontal} label={t('settings.appSettings')} onPress={() => setMobileSettingsView('app')} />
        {rowsOf('more')}
        <Row Icon={CircleHelp} label={t('app.helpFeedback')} onPress={() => setShowHelpModal(true)} />
      </Group>
    </div>
  )
}
