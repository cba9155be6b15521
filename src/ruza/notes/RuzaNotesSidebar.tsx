/*
 * Lays out a side panel whose height is split between the note of a day and the notes of a task.
 * The share from useNotesShare sets the upper section's height, the lower one takes the rest, and
 * the separator between them changes the share. The chosen task belongs to the caller: without
 * one, a hint is shown instead.
 */
import { X } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { NoteBeside, TaskNotesPane } from '../../editing'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { fieldsOf } from '../../ui/lostField'
import { useTranslation } from '../../ui/useTranslation'
import { NotesSeparator } from './NotesSeparator'
import { useNotesShare } from './notesShare'
import { RuzaDailyNote } from './RuzaDailyNote'

interface RuzaNotesSidebarProps {
  /**
   * It is also the key of the daily note below, so another date mounts that note anew and no
   * editing state is carried over.
   */
  date: string
  /** The one that was chosen last. */
  task: Task | null
  /**
   * The close button only calls this. The hint appears once the caller passes null as the task.
   */
  onClearTask(): void
  /**
   * Stands in a row above the body, so its height is not part of what is shared out.
   */
  headerAction: ReactNode
}

/** The note of the day above those of a task, beside the view. */
export function RuzaNotesSidebar({ date, task, onClearTask, headerAction }: RuzaNotesSidebarProps) {
  const { t } = useTranslation()
  // The upper section's percentage and the separator's pull must refer to this same element, or
  // the separator would drift away from the pointer.
  const body = useRef<HTMLDivElement>(null)
  // A share of 0.55 becomes a height of 55.0%.
  const [share, setShare] = useNotesShare()
  return (
    <aside
      aria-label={t('task.notes')}
      className="flex w-[max(20rem,calc((100%-4rem)/3))] shrink-0 flex-col border-l bg-surface"
    >
      {/* As far from the edge as in the view's header, which ends beside a scroll bar. */}
      <div className="flex shrink-0 justify-end overflow-hidden each:-outline-offset-2 [scrollbar-gutter:stable]">
        {headerAction}
      </div>
      <div ref={body} className="flex min-h-0 grow flex-col">
        <section
          className="flex min-h-0 shrink-0 flex-col gap-2 px-4"
          style={{ height: `${(share * 100).toFixed(1)}%` }}
        >
          <h2 className="font-semibold">{t('common.dailyNote')}</h2>
          <div className="flex min-h-0 grow flex-col overflow-y-auto" {...fieldsOf(date)}>
            <RuzaDailyNote key={date} date={date} />
            <NoteBeside date={date} />
          </div>
        </section>
        <NotesSeparator body={body} share={share} setShare={setShare} />
        {/* Its end can be scrolled out from under the round buttons. */}
        <section className="grid min-h-0 grow scroll-pb-37 grid-cols-1 content-start gap-2 overflow-y-auto px-4 pb-37">
          <div className="flex items-center justify-between">
            <h2 className="font-semibold">{t('task.notes')}</h2>
            {task && (
              <IconButton label={t('common.close')} onClick={onClearTask} className="-mr-2">
                <X size={18} />
              </IconButton>
            )}
          </div>
          {task ? (
            <TaskNotesPane task={task} autoFocus={false} />
          ) : (
            <p className="text-soft">{t('ruza.view.selectForNotes')}</p>
          )}
        </section>
      </div>
    </aside>
  )
}
