import { Check } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'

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
  /** Its buttons. */
  children?: ReactNode
}

/** An item of the day, as narrow as the side panel. */
export const PanelRow = ({ task, lead, marks, facts, onOpen, children, className = '', ...row }: PanelRowProps) => (
  <li
    className={`relative flex rounded-md bg-surface shadow-card ${task.completed ? 'opacity-50' : ''} ${className}`}
    {...row}
  >
    {onOpen && (
      <button
        type="button"
        aria-label={plainTitle(task.title)}
        onClick={onOpen}
        className="absolute inset-0 rounded-md transition-colors hover:bg-ink/5"
      />
    )}
    {/* Over the button that fills the row: what can be pressed by itself, and nothing else. */}
    <div className="pointer-events-none relative flex min-w-0 grow [&_:is(a,button)]:pointer-events-auto">
      {lead}
      <div className="min-w-0 grow py-2 pr-2">
        <p className={`wrap-anywhere ${task.completed ? 'line-through' : ''}`}>
          {marks}
          <TitleText title={task.title} />
        </p>
        <div className="flex min-h-7 flex-wrap items-center gap-x-2 text-sm text-soft">
          <div className="min-w-0 grow">{facts}</div>
          {children && <div className="ml-auto flex items-center">{children}</div>}
        </div>
      </div>
    </div>
  </li>
)

/** Small beside a mouse, as large as a finger elsewhere. */
export const RowButton = (button: ComponentProps<typeof IconButton>) => (
  <IconButton className="size-8! pointer-coarse:size-touch!" {...button} />
)

export const CompleteButton = ({ onClick }: { onClick(): void }) => (
  <RowButton label={useTranslation().t('sched.markComplete')} onClick={onClick}>
    <Check size={16} />
  </RowButton>
)
