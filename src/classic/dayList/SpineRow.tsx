import { Check, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from '../../ui/useTranslation'

interface SpineRowProps {
  /** Stands at the left. */
  time?: ReactNode
  /** The colour of the spine at this time. */
  color: string
  timeColor?: string
  mark?: ReactNode
  /** The colour of the line that leads from the mark to the card; without it there is none. */
  accent?: string
  className?: string
  children: ReactNode
}

/** A row of the day list: its time, its mark on the spine, and what is there. */
export const SpineRow = ({ time, color, timeColor = color, mark, accent, className = '', children }: SpineRowProps) => (
  <div className={`relative flex pr-2 ${className}`}>
    <TimeLabel color={timeColor}>{time}</TimeLabel>
    <span className="relative grid w-8 shrink-0 place-items-center">
      {mark && (
        // Lets the spine fade out around the mark.
        <span className="absolute h-12 max-h-full w-2.5 bg-linear-to-b from-transparent via-ground via-38% to-transparent" />
      )}
      {accent && <span className="absolute right-0 h-0.5 w-2" style={{ backgroundColor: accent }} />}
      {mark}
    </span>
    <div className="min-w-0 grow py-1">{children}</div>
  </div>
)

interface TimeLabelProps {
  color: string
  /** Nothing begins at this time. */
  isFaint?: boolean
  children: ReactNode
}

/** In the colour of the spine, drawn towards that of the text so that it can be read. */
export const TimeLabel = ({ color, isFaint, children }: TimeLabelProps) => (
  <span
    className={`w-14 shrink-0 self-center text-right text-xs/4 tabular-nums ${isFaint ? '' : 'font-semibold'}`}
    style={{ color: `color-mix(in oklab, ${color}, var(--color-ink) 55%)` }}
  >
    {typeof children === 'string' ? <ClockTime text={children} /> : children}
  </span>
)

/** With the half of the day in small letters, so that one line holds it. */
function ClockTime({ text }: { text: string }) {
  const [before, digits, after] = text.split(/\s*(\d+[:.]\d+)\s*/)
  return (
    <span className="flex items-baseline justify-end gap-px whitespace-nowrap each:text-[0.5625rem] each:font-normal each:empty:hidden">
      <small>{before}</small>
      {digits}
      <small>{after}</small>
    </span>
  )
}

// Marks

interface MarkProps {
  color: string
  isDone: boolean
}

export const RoutineMark = ({ color, isDone }: MarkProps) => (
  <span className={`relative size-4 rounded-full ${isDone ? 'opacity-50' : ''}`} style={{ backgroundColor: color }} />
)

export const SessionMark = ({ color, isDone }: MarkProps) => (
  <Zap size={20} className={`relative fill-current ${isDone ? 'opacity-40' : ''}`} style={{ color }} />
)

/** An event can't be ticked: it is filled until it is over. */
export const EventMark = ({ color, isDone }: MarkProps) =>
  isDone ? (
    <Box color={color} isTicked />
  ) : (
    <span className="relative size-4 rounded-[2px]" style={{ backgroundColor: color }} />
  )

/** To be pressed anywhere beside the card. */
export function TaskMark({ color, isDone, onToggle }: MarkProps & { onToggle(): void }) {
  const { t } = useTranslation()
  return (
    <button
      type="button"
      aria-label={t(isDone ? 'sched.markIncomplete' : 'sched.markComplete')}
      onClick={onToggle}
      className="absolute inset-0 grid place-items-center rounded-sm"
    >
      <Box color={color} isTicked={isDone} />
    </button>
  )
}

const Box = ({ color, isTicked }: { color: string; isTicked: boolean }) => (
  <span
    className="relative grid size-4 place-items-center rounded-[4px] border-2 bg-ground text-white"
    style={{ borderColor: color, backgroundColor: isTicked ? color : undefined }}
  >
    {isTicked && <Check size={12} strokeWidth={4} />}
  </span>
)
