/*
 * Lists the tasks without an hour and lets them be dragged both ways. A row hands its task to
 * `handleDragStart` with the source 'inbox'; the section around the rows takes drops through the
 * handlers of the app context. Both sides share `dragOverInbox` in the drag store, which tints the
 * panel and is cleared here when the drag leaves it. The number in the heading counts the filtered
 * list, so it agrees with the rows shown.
 */
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { SchedTaskRow } from '../../editing'
import type { Task } from '../../tasks'
import { useFingers } from '../cards/useFingers'
import { setDragState, useDragState } from '../drag/dragStore'

/** What is to be done some day: dragged from here to an hour, and back here. */
export function InboxPanel() {
  const { t } = useTranslation()
  const { filteredUnscheduledTasks, handleDragOverInbox, handleDropOnInbox } = useAppContext()
  const isOver = useDragState(state => state.dragOverInbox)
  return (
    <section
      data-inbox
      aria-label={t('settings.inbox')}
      onDragOver={handleDragOverInbox}
      onDragLeave={() => setDragState({ dragOverInbox: false })}
      onDrop={handleDropOnInbox}
      className={`grow overflow-y-auto px-3 pb-44 ${isOver ? 'bg-accent-well' : ''}`}
    >
      <h2 className="flex min-h-(--header-row-height) items-center gap-2 px-1 font-semibold">
        {t('settings.inbox')} <span className="text-soft">{filteredUnscheduledTasks.length}</span>
      </h2>
      {filteredUnscheduledTasks.length === 0 && <p className="px-1 text-soft">{t('inbox.dragToUnschedule')}</p>}
      <ul className="grid grid-cols-1 gap-2">
        {filteredUnscheduledTasks.map(task => (
          <InboxRow key={task.id} task={task} />
        ))}
      </ul>
    </section>
  )
}

function InboxRow({ task }: { task: Task }) {
  // While this is true, the row cannot be dragged by the browser's own drag and drop, so
  // `handleDragStart` is not reached from here.
  const isTouched = useFingers()
  const { handleDragStart, handleDragEnd } = useAppContext()
  return (
    <li
      data-task-id={task.id}
      draggable={!isTouched}
      onDragStart={event => handleDragStart(task, 'inbox', event)}
      onDragEnd={handleDragEnd}
    >
      <SchedTaskRow task={task} isInbox />
    </li>
  )
}
