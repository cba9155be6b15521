/*
 * Draws today's agenda: untimed items first, then the sections, with the marker of the present
 * moment before or inside one of them. Filtering and arranging happen in a memoized hook; the
 * component then decides between the list, a note for an empty day, a closing message and nothing
 * at all. These cases build on one another: whether the day is finished, whether something still
 * goes on, and only then whether it is closed or empty.
 */
import { CalendarCheck2 } from 'lucide-react'
import { Fragment, useMemo } from 'react'
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { ClosingMessage, NowMarker } from './AgendaMarkers'
import { AgendaRow } from './AgendaRow'
import { AgendaSection } from './AgendaSection'
import { arrangeAgenda, isAllDone } from './agendaSections'
import { useDueSessions } from './useDueSessions'

/** Today from top to bottom, with the present moment in it. */
export function TodayAgenda() {
  const { t } = useTranslation()
  const { form } = useClassic()
  const { shown, untimed, sections, nowPlacement, isDayOver } = useArrangedAgenda()
  const { todayAgenda, agendaNowMarker, getOverdueTasks, getTasksForDate, today } = useAppContext()
  const dueSessions = useDueSessions()
  // Without a gap no marker of the present moment is drawn, even where a placement exists.
  const isFree = agendaNowMarker.gapMinutes > 0
  // What is done leaves the agenda.
  const isFinished = todayAgenda.length > 0 ? isDayOver : getTasksForDate(today, false).some(task => task.completed)
  // After the last task, a project's session or a free time frame can still be there.
  const goesOn = isFinished && (nowPlacement !== null || dueSessions.some(({ date }) => date === today))
  // A finished day can still hold open items or overdue tasks and sessions; then no closing
  // message appears. An agenda without items passes as done.
  const isClosed = isFinished && !goesOn && isAllDone(todayAgenda, [...getOverdueTasks(), ...dueSessions])
  // A closed day or one that goes on isn't empty, even with no item shown, so the note and the
  // markers exclude each other.
  const isEmpty = shown.length === 0 && !isClosed && !goesOn
  // On a phone, the look at tomorrow takes the place of an empty day.
  if (isEmpty && form === 'phone') return null
  // Nothing would be left to draw here but an empty section.
  if (goesOn && !isFree && shown.length + sections.length === 0) return null
  // Used when the agenda itself has no items. If it has some and none is shown, the filters hid
  // them, and the note below says so instead.
  const nothingLeft = isFinished ? 'app.nothingLeftToday' : 'app.noTasksToday'
  return (
    <section aria-label={t('common.today')}>
      {isEmpty && (
        <p className="grid justify-items-center gap-2 py-6 text-center text-sm text-soft">
          <CalendarCheck2 size={26} strokeWidth={1.5} />
          {t(todayAgenda.length > 0 ? 'sched.noMatchingTasks' : nothingLeft)}
        </p>
      )}
      <ul className="grid grid-cols-1 gap-1.5">
        {untimed.map(item => (
          <AgendaRow key={item.id} item={item} />
        ))}
        {sections.map((section, index) => {
          // At most one section gets the placement. It then draws the marker either before the
          // section or, by afterTaskIdx, within it.
          const placement = isFree && nowPlacement?.sectionIndex === index ? nowPlacement : null
          // Sections outside the frames have at least one item, and an item is placed in one
          // section only, so the first id is enough for a key.
          return (
            <Fragment key={section.type === 'frame' ? section.frame.frameId : `from ${section.tasks[0]?.id}`}>
              {placement && !placement.inSection && <NowMarker />}
              <AgendaSection section={section} nowAfter={placement?.inSection ? placement.afterTaskIdx : null} />
            </Fragment>
          )
        })}
        {goesOn && isFree && !nowPlacement && <NowMarker />}
        {isClosed && <ClosingMessage />}
      </ul>
    </section>
  )
}

/**
 * Hands back the filtered items next to the arrangement, because the caller needs their number to
 * tell an empty day.
 */
function useArrangedAgenda() {
  const { todayAgenda, agendaNowMarker, filterByTags, isOfShownProject, thisMinute } = useAppContext()
  const { getFrameInstancesForDate, computeAvailableSlots } = useAppContext()
  const { form } = useClassic()
  // On a phone, a chip narrows the timelines alone.
  const isNarrowed = form !== 'phone'
  // The current minute is among the dependencies, so frames that end drop out and the placement
  // moves on as time passes.
  return useMemo(() => {
    const shown = filterByTags(isNarrowed ? todayAgenda.filter(isOfShownProject) : todayAgenda)
    const frames = getFrameInstancesForDate(toDateKey(thisMinute))
    // The unfiltered agenda goes along with the shown items, since the marker's insertAfterIndex
    // is compared with its length.
    const input = { todayAgenda, shown, agendaNowMarker, frames, computeAvailableSlots, now: thisMinute }
    return { shown, ...arrangeAgenda(input) }
  }, [
    todayAgenda,
    agendaNowMarker,
    filterByTags,
    isOfShownProject,
    isNarrowed,
    thisMinute,
    getFrameInstancesForDate,
    computeAvailableSlots,
  ])
}
