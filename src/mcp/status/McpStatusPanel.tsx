/*
 * Shows the server's state and the journal by groups, and lets the user undo one group, undo
 * everything or turn the server off. The actions go to the bridge and leave only a message here;
 * the list and the state change when useMcpStatus hands down new ones. One undo runs at a time,
 * and its state is shared by all rows and by the button for everything.
 */
import { useState } from 'react'
import type { McpJournal, McpUndoAnswer } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { describeMcpError } from '../describeMcpError'
import type { McpStatus } from './useMcpStatus'

/** The group whose changes are being undone, or all. */
type Undoing = { group?: McpJournal['groups'][number] } | null

/** What assistants may do, and what they have changed: each change can be taken back. */
export function McpStatusPanel({ mcp }: { mcp: McpStatus }) {
  const { t } = useTranslation()
  const { api, journal } = mcp
  // Null means that no undo is running, while an object without a group means that everything is
  // being undone. Test for null before looking at the group.
  const [undoing, setUndoing] = useState<Undoing>(null)
  // Holds the outcome of the last undo or of a failed turn-off. Both actions clear it first, so an
  // old message can't be taken for the new answer.
  const [result, setResult] = useState<{ text: string; isError?: boolean } | null>(null)
  const changesText = (count: number) => t('settings.mcpStatusChangeCount', { count })

  // Turns the bridge's answer into a message. An undefined answer means that there was no journal
  // to ask, and counts as a failure with the general text.
  function resultOf(answer: McpUndoAnswer | undefined, task?: string) {
    if (!answer?.ok) {
      const text = answer?.error ? describeMcpError(t, answer.error) : t('settings.mcpStatusUndoFailed')
      return { text, isError: true }
    }
    // The number skipped chooses the text: 4 undone and 1 skipped takes the key that ends in
    // Skipped, 4 and 0 the one without it.
    const { skipped } = answer
    const changes = changesText(answer.undone)
    // This compares with undefined, so a group whose label is empty still gets the text about a
    // task.
    if (task === undefined)
      return { text: t(`settings.mcpStatusUndoAllSuccess${skipped ? 'Skipped' : ''}`, { changes, skipped }) }
    return { text: t(`settings.mcpStatusUndoTaskSuccess${skipped ? 'Skipped' : ''}`, { changes, skipped, task }) }
  }

  // Without a group this undoes everything. The journal isn't touched here: rows disappear once
  // the bridge reports a shorter list.
  async function undo(group?: McpJournal['groups'][number]) {
    // The undo buttons are marked with aria-disabled, which by itself doesn't stop a click, so a
    // second undo is turned away here.
    if (undoing) return
    setResult(null)
    setUndoing({ group })
    const asked = group ? api?.mcpJournal?.undoTask(group.key) : api?.mcpJournal?.undoAll()
    // A rejected call becomes an ordinary failed answer. Otherwise the lines below would be passed
    // over, and the buttons would stay busy.
    const answer = await asked?.catch(error => ({ ok: false as const, error: String(error) }))
    setResult(resultOf(answer, group?.label))
    setUndoing(null)
  }

  // A success gets no message: the panel changes with the next status. Journal and undo remain, as
  // they don't depend on the server being on.
  async function turnOff() {
    setResult(null)
    const answer = await api?.localIntegrations?.transition({ type: 'set-mcp-read-tier', tier: 'off' })
    if (answer?.ok) return
    const text = answer?.error ? describeMcpError(t, answer.error) : t('settings.mcpStatusTurnOffFailed')
    setResult({ text, isError: true })
  }

  return (
    // The button that takes a change back goes with it.
    <div className="grid grid-cols-1 gap-4" {...useKeptFocus<HTMLDivElement>()}>
      <ServerState mcp={mcp} />
      <section className="grid grid-cols-1 gap-2">
        <p tabIndex={-1} className="font-medium">
          {journal.total > 0
            ? t('settings.mcpStatusSessionChanges', { changes: changesText(journal.total) })
            : t('settings.mcpStatusSessionNoChanges')}
        </p>
        {journal.groups.length > 0 && (
          <ul className="-mx-1 grid max-h-72 grid-cols-1 gap-2 overflow-y-auto overscroll-contain p-1">
            {journal.groups.map(group => (
              <JournalGroup
                key={group.key}
                group={group}
                summaries={journal.entries.filter(({ groupKey }) => groupKey === group.key)}
                isUndoing={undoing?.group?.key === group.key}
                isBusy={undoing !== null}
                onUndo={() => undo(group)}
              />
            ))}
          </ul>
        )}
      </section>
      {result && (
        <p role="status" className={`text-sm ${result.isError ? 'text-red' : 'text-green'}`}>
          {result.text}
        </p>
      )}
      <div className="flex flex-wrap justify-end gap-3 empty:hidden">
        {mcp.showKillSwitch && (
          <Button look="danger" title={t('settings.mcpStatusTurnOffTitle')} onClick={turnOff}>
            {t('settings.mcpStatusTurnOff')}
          </Button>
        )}
        {journal.total > 0 && (
          <Button title={t('settings.mcpStatusUndoAllTitle')} aria-disabled={undoing !== null} onClick={() => undo()}>
            {undoing && !undoing.group
              ? t('settings.mcpStatusUndoing')
              : t('settings.mcpStatusUndoAll', { count: journal.total })}
          </Button>
        )}
      </div>
    </div>
  )
}

/**
 * While the server is on, an error takes the place of the line about running or starting, but the
 * tier stays visible below it.
 */
function ServerState({ mcp: { enabled, snapshot, tier, writesAutoDisabled } }: { mcp: McpStatus }) {
  const { t } = useTranslation()
  // Enabled is false whenever the snapshot is null, as its gates then count as closed. The second
  // test lets the type checker know that a snapshot is there.
  if (!enabled || !snapshot) return <p className="text-sm text-soft">{t('settings.mcpStatusOffUndoAvailable')}</p>
  // Enabled tells that the gate is open, running that the server is up. Between the two the text
  // says that it is starting.
  const { error, running } = snapshot.status.mcp
  return (
    <div className="text-sm text-soft">
      {error ? (
        <p className="text-red">{describeMcpError(t, error)}</p>
      ) : (
        <p>
          {running
            ? t('settings.mcpStatusRunning', { port: snapshot.ports.mcpEffective })
            : t('settings.mcpStatusStarting')}
        </p>
      )}
      <p>{t(tier)}</p>
      {writesAutoDisabled && <p className="mt-1 text-red">{t('settings.mcpStatusWritesAutoDisabled')}</p>}
    </div>
  )
}

/**
 * The summaries are those journal entries whose groupKey is the group's key, and can be fewer than
 * its count. isUndoing concerns this row's undo alone, while isBusy is true during any undo, so
 * that all rows are blocked together.
 */
interface JournalGroupProps {
  group: McpJournal['groups'][number]
  summaries: McpJournal['entries']
  isUndoing: boolean
  isBusy: boolean
  onUndo(): void
}

/**
 * Which undo is running is known to the panel only. A row reports its press and shows the state
 * that it is given.
 */
function JournalGroup({ group: { label, count }, summaries, isUndoing, isBusy, onUndo }: JournalGroupProps) {
  const { t } = useTranslation()
  // With a count of 5 and two summaries this is 3, told in a last line. At 0 that line is left
  // out.
  const hidden = count - summaries.length
  // A single change is offered without its number. The button's accessible name adds the label,
  // since the buttons of several rows could otherwise read the same.
  const undoText = count > 1 ? t('settings.mcpStatusUndoWithCount', { count }) : t('settings.mcpStatusUndo')
  return (
    <li data-row className="rounded-md border py-1 pr-1 pl-3">
      <div className="flex items-center gap-2">
        <p className="min-w-0 grow truncate font-medium" title={label}>
          {label}
        </p>
        <Button
          look="text"
          aria-label={`${undoText}${t('common.colon')}${label}`}
          title={t('settings.mcpStatusUndoTaskTitle')}
          className="shrink-0 px-3! text-sm"
          aria-disabled={isBusy}
          onClick={onUndo}
        >
          {isUndoing ? t('settings.mcpStatusUndoing') : undoText}
        </Button>
      </div>
      <ul className="grid grid-cols-1 gap-0.5 pr-2 pb-2 text-sm text-soft">
        {summaries.map(({ seq, summary }) => (
          <li key={seq} className="line-clamp-3 wrap-anywhere" title={summary}>
            {summary}
          </li>
        ))}
        {hidden > 0 && (
          <li>
            {t('settings.mcpStatusEarlierChangesHidden', {
              changes: t('settings.mcpStatusChangeCount', { count: hidden }),
            })}
          </li>
        )}
      </ul>
    </li>
  )
}
