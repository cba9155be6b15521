/*
 * Shows the unscheduled tasks in a drawer at the right edge, from which they are pulled into the
 * day, and the handle that opens it. A touch on a task goes to onPull and a click to
 * scheduleInForm, so a time can be given with or without dragging. The drawer has no open state of
 * its own: it is open while it is mounted, and the parent has to take it away on onClose.
 */
import { Inbox, X } from 'lucide-react'
import type { TouchEvent } from 'react'
import { useAppContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import { taskColorHex } from '../../lib/taskColors'
import type { Task, TaskId } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useReach } from '../../ui/useReach'
import { useTranslation } from '../../ui/useTranslation'
import { tinted } from './itemLooks'

/**
 * Shared by the handle and its invisible double. If one of them had other limits or padding, the
 * room kept in the header would no longer fit the handle.
 */
const handleWidth = 'max-w-22 min-w-(--gutter) border-l px-0.5'

/**
 * Also in the double, since the width follows from the translated word and differs between
 * languages.
 */
const HandleLabel = () => (
  <span className="text-[0.625rem]/2.5 font-semibold text-balance uppercase">
    {useTranslation().t('settings.inbox')}
  </span>
)

/** What the day's header leaves free for the handle: as much as its words take. */
export const InboxHandleRoom = () => (
  <span aria-hidden className={`invisible grid h-0 shrink-0 grid-cols-1 ${handleWidth}`}>
    <HandleLabel />
  </span>
)

/** Stands at the end of the day's header, above the line of what runs now. */
export function InboxHandle({ isOpen, onOpen }: { isOpen: boolean; onOpen(): void }) {
  const { t } = useTranslation()
  // Placed by bottom-full, so it needs a positioned ancestor, above whose upper edge it then
  // stands.
  return (
    <button
      type="button"
      title={t('mobileList.openInbox')}
      aria-expanded={isOpen}
      onClick={onOpen}
      className={`absolute right-0 bottom-full mb-8 grid h-(--header-row-height) grid-cols-1 content-center justify-items-center gap-1 bg-surface text-soft -outline-offset-2 hover:bg-well ${handleWidth}`}
    >
      <Inbox size={18} />
      <HandleLabel />
    </button>
  )
}

interface InboxDrawerProps {
  /** Where in the window the day's header ends. */
  top: number
  /** The task that is being pulled into the day. */
  pulledId: TaskId | undefined
  /**
   * Called as soon as a finger touches a task, so also at the start of a tap or a scroll. The
   * receiver has to find out whether it becomes a drag.
   */
  onPull(event: TouchEvent, task: Task): void
  /**
   * Reached by Escape, the way back in the history, a click beside the drawer and the close
   * button.
   */
  onClose(): void
}

/** The inbox beside the day, to be pulled into it. */
export function InboxDrawer({ top, pulledId, onPull, onClose }: InboxDrawerProps) {
  const { t } = useTranslation()
  const { filteredUnscheduledTasks, scheduleInForm } = useAppContext()
  useEscape(true, onClose)
  useHistoryBackClose({ key: 'dayListInbox', onClose })
  // Examples don't count, so an inbox that holds nothing else shows the text for an empty one.
  const tasks = filteredUnscheduledTasks.filter(task => !task.isExample)
  // Limits how many tasks are drawn: with 300 tasks and a reach of 50, the first 50. The empty
  // text goes by the full number instead.
  const reach = useReach(tasks.length)
  // The layer that closes the drawer covers the whole window. It goes away during a pull, or it
  // would lie between the finger and the rows of the day. The section comes after it with the same
  // z-index, so the drawer is painted on top and can be used.
  return (
    <>
      {pulledId === undefined && (
        // biome-ignore lint/a11y/noStaticElementInteractions: by keys, Escape closes
        // biome-ignore lint/a11y/useKeyWithClickEvents: the same
        <div className="fixed inset-0 z-dialog" onClick={onClose} />
      )}
      <section
        aria-label={t('settings.inbox')}
        className="fixed right-0 bottom-[calc(3.5rem+env(safe-area-inset-bottom))] z-dialog flex w-40 animate-appear flex-col rounded-l-lg border border-r-0 bg-surface shadow-float"
        style={{ top }}
      >
        <h2 className="flex items-center gap-2 pl-3 font-semibold">
          <Inbox size={16} />
          <span className="grow truncate">{t('settings.inbox')}</span>
          <IconButton label={t('common.close')} onClick={onClose}>
            <X size={18} />
          </IconButton>
        </h2>
        <ul
          data-inbox-drawer
          className="grid grow auto-rows-min grid-cols-1 gap-2 overflow-y-auto overscroll-contain px-2 pb-2"
        >
          {tasks.length === 0 && <li className="px-1 text-soft">{t('common.empty')}</li>}
          {tasks.slice(0, reach).map(task => (
            <li key={task.id}>
              {/* Without a finger to pull with, the form gives it a time. */}
              <button
                type="button"
                onTouchStart={event => onPull(event, task)}
                onClick={() => scheduleInForm(task)}
                className={`w-full rounded-sm border px-2 py-1.5 text-left text-sm/5 select-none [-webkit-touch-callout:none] ${task.id === pulledId ? 'opacity-30' : ''}`}
                style={tinted(taskColorHex(task.color))}
              >
                <span className={`line-clamp-2 font-medium wrap-anywhere ${task.completed ? 'line-through' : ''}`}>
                  <TitleText title={task.title} />
                </span>
                {task.duration ? <span className="text-soft">{formatDuration(task.duration, t)}</span> : null}
              </button>
            </li>
          ))}
        </ul>
      </section>
    </>
  )
}
