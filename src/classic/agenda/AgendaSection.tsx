/*
 * Turns one section of the arranged agenda into list items. Items outside the frames go straight
 * into the caller's list, while a time frame becomes one list item with a heading, its free time
 * and a nested list. The marker of the present moment is woven in among the rows at the place that
 * the caller gives. The section comes already grouped and in order, and nothing is sorted or
 * filtered here.
 */
import { CalendarPlus, Frame } from 'lucide-react'
import { Fragment } from 'react'
import { useAppContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import { useTranslation } from '../../ui/useTranslation'
import { type AgendaItem, frameTones } from '../../views'
import { useClassic } from '../classicForm'
import { NowMarker } from './AgendaMarkers'
import { AgendaRow } from './AgendaRow'
import type { AgendaSection as Section } from './agendaSections'

interface AgendaSectionProps {
  section: Section<AgendaItem>
  /** The item after which the present moment lies, -1 for the top; null when it lies elsewhere. */
  nowAfter: number | null
}

/** The timed items of a time frame, or those between two frames. */
export function AgendaSection({ section, nowAfter }: AgendaSectionProps) {
  // With three items and nowAfter 0, the marker stands between the first and the second. With -1
  // it comes before the first, which also works in a frame without items.
  const rows = (
    <>
      {nowAfter === -1 && <NowMarker />}
      {section.tasks.map((item, index) => (
        <Fragment key={item.id}>
          <AgendaRow item={item} />
          {nowAfter === index && <NowMarker />}
        </Fragment>
      ))}
    </>
  )
  // A fragment counts as content even when it draws nothing, so an empty frame has to pass null to
  // get its "no tasks" line. A frame without items that holds the present moment still passes the
  // rows, for the marker in them.
  return section.type === 'frame' ? (
    <FrameBlock section={section}>{section.tasks.length > 0 || nowAfter !== null ? rows : null}</FrameBlock>
  ) : (
    rows
  )
}

/**
 * Narrowed to the frame kind of section, the only one that has a frame and its free minutes.
 */
interface FrameBlockProps {
  section: Extract<AgendaSectionProps['section'], { type: 'frame' }>
  /** Null for an empty frame. */
  children: React.ReactNode
}

/**
 * totalAvail is the sum of the frame's free slots in minutes. At 0 both the badge and the
 * scheduling button go, and the frame is there for its items alone.
 */
function FrameBlock({ section: { frame, totalAvail }, children }: FrameBlockProps) {
  const { t } = useTranslation()
  const { darkMode, formatTime, setFrameScheduleModal } = useAppContext()
  // The tray form shows the free time but gets no button to schedule into it.
  const { form } = useClassic()
  // The edge tone also colours the icon and, mixed with the ink colour, the heading.
  const { fill, edge } = frameTones(frame.color, darkMode)
  return (
    <li className="rounded-md border-l-3 p-1.5" style={{ backgroundColor: fill, borderColor: edge }}>
      <div className="px-1 pb-1">
        <div className="flex items-center gap-1.5 touch-unscaled">
          <Frame size={14} className="shrink-0" style={{ color: edge }} />
          <h2
            title={frame.label}
            className="truncate text-sm/6 font-semibold"
            style={{ color: `color-mix(in oklab, ${edge}, var(--color-ink))` }}
          >
            {frame.label}
          </h2>
          {totalAvail > 0 && (
            <span className="ml-auto shrink-0 rounded-full bg-surface px-2 text-xs/5">
              {t('dial.frameAvailable', { time: formatDuration(totalAvail, t) })}
            </span>
          )}
          {totalAvail > 0 && form !== 'tray' && (
            <button
              type="button"
              title={t('frames.manualSchedule')}
              aria-label={`${t('frames.manualSchedule')}${t('common.colon')}${frame.label}`}
              onClick={() => setFrameScheduleModal(frame)}
              className="-my-1 grid size-7 shrink-0 place-items-center rounded-sm text-soft hover:bg-surface hover:text-ink pointer-coarse:-my-2.5 pointer-coarse:size-touch"
            >
              <CalendarPlus size={16} />
            </button>
          )}
        </div>
        <p className="pl-5 text-xs/4 text-soft">
          {formatTime(frame.start)} – {formatTime(frame.end)}
        </p>
      </div>
      {children ? (
        // Parted by lines: no cards in a card.
        <ul className="mt-1 grid grid-cols-1 each:data-row:rounded-none each:data-row:border-0 each:data-row:border-t each:data-row:border-ink/10 each:data-row:bg-transparent">
          {children}
        </ul>
      ) : (
        <p className="pl-6 text-xs/5 text-soft italic">{t('app.noTasksScheduled')}</p>
      )}
    </li>
  )
}
