/*
 * Shows the stored activity log in a dialog, newest entries first under a heading for their day,
 * and offers to clear it. The dialog subscribes to the log's text in local storage, parses it and
 * hands the entries to the day list, which draws one row for each. A row takes its badge, time and
 * error wording from the text helpers and adds how far an outbound event has come. The stored text
 * is the only source of entries; the components keep no copy in state.
 */
import { ChevronRight, CircleCheck, Clock, KeyRound, type LucideIcon, MoveDownLeft, MoveUpRight } from 'lucide-react'
import { useMemo, useSyncExternalStore } from 'react'
import { useSyncContext } from '../../core'
import { SheetDialog } from '../../editing'
import { observeText, readText } from '../../platform/localStore'
import { Button } from '../../ui/Button'
import { TitleText } from '../../ui/TitleText'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import {
  clearIntentActivityLog,
  type IntentDelivery,
  type IntentLogEntry,
  intentLogKey,
  parseIntentLog,
} from './activityLog'
import { intentLogBadge, intentLogErrorText, logDayLabel, logTimeText, sourceAppLabel } from './intentLogTexts'

/**
 * Stands outside the component to stay the same function between renders. React subscribes anew
 * whenever it gets a different one.
 */
const observeLog = (listener: () => void) => observeText(intentLogKey, listener)

/** What came from the sibling apps, what went to them, and what still waits. */
export function IntentActivityLogModal() {
  const { t } = useTranslation()
  const { setShowIntentActivityLog, isSharingIntents } = useSyncContext()
  // The snapshot is the raw text, since equal strings compare as equal. A freshly parsed array
  // would differ at each read, and React would render again without end.
  const stored = useSyncExternalStore(observeLog, () => readText(intentLogKey))
  // Missing or unreadable text gives an empty list, and with it the empty view.
  const entries = useMemo(() => parseIntentLog(stored), [stored])
  return (
    <SheetDialog
      level={60}
      historyKey="tlIntentLog"
      title={t('shortcuts.intentLog')}
      closeLabel={t('common.close')}
      onClose={() => setShowIntentActivityLog(false)}
    >
      <div {...useKeptFocus()}>
        {entries.length > 0 ? (
          <>
            <Button look="text" className="-ml-4" onClick={clearIntentActivityLog}>
              {t('intentLog.clearLog')}
            </Button>
            <Days entries={entries} />
          </>
        ) : (
          <div tabIndex={-1} className="grid gap-1 py-8 text-center outline-none">
            <p>{t('intentLog.emptyTitle')}</p>
            {!isSharingIntents && <p className="text-sm text-soft">{t('intentLog.emptyHint')}</p>}
          </div>
        )}
      </div>
    </SheetDialog>
  )
}

/**
 * Parts the entries into sections by comparing each label with the last section only, so it relies
 * on the stored order and never sorts.
 */
function Days({ entries }: { entries: IntentLogEntry[] }) {
  const { t } = useTranslation()
  const language = useLanguage()
  // One moment serves the whole list, so that two entries cannot be measured against different
  // days when midnight passes in between.
  const now = new Date()
  const days: { label: string; entries: IntentLogEntry[] }[] = []
  // Labels Today, Today, Yesterday make two sections, with two entries and one. A label that
  // returns after another one opens a second section.
  for (const entry of entries) {
    const label = logDayLabel(entry.timestamp, now, t, language)
    const day = days.at(-1)
    if (day?.label === label) day.entries.push(entry)
    else days.push({ label, entries: [entry] })
  }
  // The key is the id of the first entry, because a label can occur twice. No section is empty, as
  // each is made with its first entry.
  return days.map(day => (
    <section key={day.entries[0]?.id} className="pt-3">
      <h3 className="text-sm font-semibold text-soft">{day.label}</h3>
      <ul className="ruled">
        {day.entries.map(entry => (
          <Entry key={entry.id} entry={entry} />
        ))}
      </ul>
    </section>
  ))
}

function Entry({ entry }: { entry: IntentLogEntry }) {
  const { t } = useTranslation()
  const language = useLanguage()
  // Any direction other than "in" is drawn as outbound. The arrow is hidden from screen readers,
  // which get the direction as text instead.
  const isInbound = entry.direction === 'in'
  const Arrow = isInbound ? MoveDownLeft : MoveUpRight
  const badge = intentLogBadge(entry, t)
  return (
    <li className="flex gap-3 py-3">
      <Arrow size={18} className={`mt-0.5 shrink-0 ${isInbound ? 'text-accent' : 'text-purple'}`} aria-hidden />
      <div className="grid min-w-0 grow gap-1">
        <span className="sr-only">{t(isInbound ? 'intentLog.inbound' : 'intentLog.outbound')}</span>
        {entry.title && (
          <p className="wrap-anywhere">
            <TitleText title={entry.title} />
          </p>
        )}
        <p className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm text-soft">
          <span className={`rounded-sm px-1.5 wrap-anywhere ${badge.look}`}>{badge.text}</span>
          {entry.source_app && <span className="wrap-anywhere">{sourceAppLabel(entry.source_app)}</span>}
          {!isInbound && entry.delivery && entry.delivery in deliveries && <DeliveryBadge delivery={entry.delivery} />}
        </p>
        {entry.error && <Trouble error={entry.error} isWarning={entry.status === 'warn'} />}
      </div>
      <time dateTime={entry.timestamp} className="shrink-0 text-sm/6 text-soft tabular-nums">
        {logTimeText(entry.timestamp, language)}
      </time>
    </li>
  )
}

/**
 * The type check demands an entry for each delivery state, so a new state does not compile until
 * it has an icon and a text here.
 */
const deliveries = {
  queued: { Icon: Clock, text: 'intentLog.deliveryQueued', color: '' },
  held: { Icon: KeyRound, text: 'intentLog.deliveryHeld', color: 'text-gold' },
  delivered: { Icon: CircleCheck, text: 'intentLog.deliveryDelivered', color: 'text-green' },
} as const satisfies Record<IntentDelivery, { Icon: LucideIcon; text: string; color: string }>

/**
 * The delivery must be a key of the table above, or taking its fields apart would throw. The row
 * checks that before it draws this badge.
 */
function DeliveryBadge({ delivery }: { delivery: IntentDelivery }) {
  const { t } = useTranslation()
  const { Icon, text, color } = deliveries[delivery]
  return (
    <span className={`inline-flex items-center gap-1 ${color}`}>
      <Icon size={14} aria-hidden />
      {t(text)}
    </span>
  )
}

/**
 * The summary gives the meaning of a known error, and opening it shows the raw text. An unknown
 * error, such as "HTTP 401", comes back unchanged, so the summary cuts it to two lines and leaves
 * the full length to the opened part.
 */
function Trouble({ error, isWarning }: { error: string; isWarning: boolean }) {
  const { t } = useTranslation()
  const text = intentLogErrorText(error, t)
  return (
    <details className="group text-sm">
      <summary
        className={`flex cursor-pointer list-none items-center gap-1 rounded-sm pointer-coarse:min-h-touch ${isWarning ? 'text-gold' : 'text-red'}`}
      >
        <ChevronRight size={16} className="shrink-0 transition-transform group-open:rotate-90" aria-hidden />
        <span className={`wrap-anywhere ${text === error ? 'line-clamp-2' : ''}`}>{text}</span>
      </summary>
      <code className="mt-1 block rounded-md bg-well p-3 wrap-anywhere whitespace-pre-wrap">{error}</code>
    </details>
  )
}
