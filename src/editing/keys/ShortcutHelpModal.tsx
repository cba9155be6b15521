/*
 * Shows the keyboard help as a dialog of titled sections. The rows for pressed keys come from the
 * same table that makes the keys work, so they change with layout and state, while title notations
 * and suggestion keys are fixed lists kept here. Both kinds end up as the same row element, with
 * labels translated on render. Closing, by the dialog or by going back on a phone, runs one
 * function that clears the shared flag.
 */
import type { ParseKeys } from 'i18next'
import type { ReactNode } from 'react'
import { desktopViewLabelKeys, useAppContext, useFeatureContext } from '../../core'
import { dialKeys } from '../../routines'
import { Dialog } from '../../ui/Dialog'
import { KeyCap } from '../../ui/KeyCap'
import { useTranslation } from '../../ui/useTranslation'
import { useBackOnPhone } from '../useBackOnPhone'
import type { PlannerKey } from './keyTable'
import { usePlannerKeys } from './usePlannerKeys'

type Row = [cap: string, label: ParseKeys]

/**
 * Characters typed into a title, not keys pressed on the page, which is why the key table lacks
 * them. Each cap also serves as React key, so it must be unique within its list.
 */
const entryRows: Row[] = [
  ['#', 'shortcuts.addTag'],
  ['@', 'shortcuts.setDate'],
  ['~', 'shortcuts.setTime'],
  ['%', 'shortcuts.durationMins'],
  ['!', 'shortcuts.priorityLevels'],
  ['^', 'shortcuts.toggleAllDay'],
  ['$', 'shortcuts.deadlineInbox'],
]
const suggestionRows: Row[] = [
  ['Tab / Space', 'shortcuts.suggestionAccept'],
  ['↑ / ↓', 'shortcuts.suggestionNavigate'],
  ['Enter', 'shortcuts.suggestionSubmit'],
  ['Esc', 'shortcuts.suggestionClose'],
]

/** The keys that work, and the notations of a task's title. */
export function ShortcutHelpModal() {
  const { t } = useTranslation()
  const { setShowShortcutHelp } = useAppContext()
  const { showDayDial } = useFeatureContext()
  const keys = usePlannerKeys()
  const close = () => setShowShortcutHelp(false)
  useBackOnPhone('tlShortcutHelp', close)
  // Keeps the order of the table. A row whose presses are empty is listed too, such as Space while
  // the month is closed. Only rows for a view fill the view's name into their label; for others it
  // is undefined.
  const rowsOf = (section: PlannerKey['section']) =>
    keys
      .filter(key => key.section === section)
      .map(({ cap, label, view }) => (
        <KeyRow key={cap} cap={cap} label={t(label, { view: view && t(desktopViewLabelKeys[view]) })} />
      ))
  const fixedRows = (rows: Row[]) => rows.map(([cap, label]) => <KeyRow key={cap} cap={cap} label={t(label)} />)

  return (
    <Dialog title={t('shortcuts.title')} closeLabel={t('common.close')} onClose={close} wide>
      <div className="gap-x-10 wrap-anywhere desk:columns-2">
        {showDayDial && (
          <Section title={t('shortcuts.dayDial')}>
            {fixedRows(dialKeys.map(({ cap, label }): Row => [cap, label]))}
          </Section>
        )}
        <Section title={t('shortcuts.sectionNavigation')}>{rowsOf('navigation')}</Section>
        <Section title={t('shortcuts.sectionApp')}>{rowsOf('app')}</Section>
        <Section title={t('shortcuts.sectionEdit')}>{rowsOf('edit')}</Section>
        <Section title={t('shortcuts.sectionCreate')}>{rowsOf('create')}</Section>
        <Section title={t('shortcuts.sectionTaskEntry')} hint={t('shortcuts.taskTitleFieldHint')}>
          {fixedRows(entryRows)}
        </Section>
        <Section title={t('shortcuts.sectionTaskEntrySuggestions')} hint={t('shortcuts.suggestionsHint')}>
          {fixedRows(suggestionRows)}
        </Section>
      </div>
      <p className="pt-2 text-center text-sm text-soft">{t('shortcuts.pressToClose')}</p>
    </Dialog>
  )
}

/**
 * Kept in one piece, so that the two-column layout does not part a heading from its rows. The
 * heading shows even if there are no rows.
 */
const Section = ({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) => (
  <section className="break-inside-avoid pb-5">
    <h3 className="font-semibold">{title}</h3>
    {hint && <p className="text-sm text-soft">{hint}</p>}
    <dl>{children}</dl>
  </section>
)

/**
 * The fixed width of the cap lines up the labels; on narrow screens the label goes below instead.
 */
const KeyRow = ({ cap, label }: { cap: string; label: string }) => (
  <div className="flex items-baseline gap-3 py-1 text-sm max-zoomed-phone:block">
    <dt className="w-24 shrink-0">
      <KeyCap>{cap}</KeyCap>
    </dt>
    <dd>{label}</dd>
  </div>
)
