import { Check } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'

interface PanelRowProps extends ComponentProps<'li'> {
  task: Task
  /** Stands at the left, as high as the row. */
  lead: ReactNode
  /** Before the title. */
  marks?: ReactNode
  /** Below the title. */
  facts: ReactNode
  /** A press on the row itself. */
  onOpen?(): void
  /** The row's buttons. */
  children?: ReactNode
}

/** An item of the day, as narrow as the side panel. */
export const PanelRow = ({ task, lead, marks, facts, onOpen, children, className = '', ...row }: PanelRowProps) => (
  <li
    data-row
    className={`drawn-in-sight relative flex rounded-md border bg-surface ${task.completed ? 'opacity-50' : ''} ${className}`}
    {...row}
  >
    {onOpen && (
      <button
        type="button"
        aria-label={plainTitle(task.title)}
        title={plainTitle(task.title)}
        onClick={onOpen}
        className="absolute inset-0 rounded-md transition-colors hover:bg-ink/5"
      />
    )}
    {/* Over the button that fills the row: what can be pressed by itself, and nothing else. */}
    <div className="pointer-events-none relative flex min-w-0 grow [&_:is(a,button)]:pointer-events-auto">
      {lead}
      <div className="min-w-0 grow py-2 pr-2">
        <p className={`line-clamp-2 text-sm/5 font-medium wrap-anywhere ${task.completed ? 'line-through' : ''}`}>
          {marks}
          <TitleText title={task.title} />
        </p>
        <div className="flex items-end gap-1 text-xs/5 text-soft pointer-coarse:pt-1">
          <div className="flex min-w-0 grow flex-wrap items-center gap-x-2">{facts}</div>
          {/* The buttons reach over the line's edges, so that a row is as high with them as without. */}
          {children && (
            <div className="-my-1 -mr-1 flex items-center pointer-coarse:-my-3 pointer-coarse:-mr-2">{children}</div>
          )}
        </div>
      </div>
    </div>
  </li>
)

/** Small beside a mouse, as high as a finger elsewhere, and no wider beside large text. */
export const RowButton = (button: ComponentProps<typeof IconButton>) => (
  <IconButton className="size-7! pointer-coarse:h-touch! pointer-coarse:w-[40px]!" {...button} />
)

export const CompleteButton = ({ onClick }: { onClick(): void }) => (
  <RowButton label={useTranslation().t('sched.markComplete')} onClick={onClick}>
    <Check size={16} />
  </RowButton>
)
