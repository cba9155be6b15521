/*
 * Draws a coloured dot, the title and whatever children the caller adds, side by side in one row.
 * Without a task, or with one that has no colour, 'bg-purple-500' is what the dot's shade is
 * looked up from.
 */
import type { ReactNode } from 'react'
import { taskColorHex } from '../../lib/taskColors'
import type { Task } from '../../tasks'
import { TitleText } from '../../ui/TitleText'

interface CheckTitleProps {
  title: string
  task: Pick<Task, 'color' | 'nativeCalendarColor'> | null
  children?: ReactNode
}

export const CheckTitle = ({ title, task, children }: CheckTitleProps) => (
  <div className="flex items-start gap-2">
    <span
      className="mt-1.5 size-3 shrink-0 rounded-full forced-color-adjust-none"
      style={{ backgroundColor: taskColorHex(task?.color || 'bg-purple-500', task?.nativeCalendarColor) }}
    />
    <p className="grow font-semibold wrap-anywhere">
      <TitleText title={title} tags="hidden" />
    </p>
    {children}
  </div>
)
