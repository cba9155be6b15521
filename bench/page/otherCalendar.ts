/*
 * Puts `showWeek` on the window for a caller outside the page's scripts. It replaces the body with
 * a FullCalendar week of the given tasks and moves it by keys. The styles are imported as text, so
 * they can be written into the page together with the box.
 */
import { Calendar } from 'fullcalendar'
import interaction from 'fullcalendar/interaction'
import skeleton from 'fullcalendar/skeleton.css?inline'
import classic from 'fullcalendar/themes/classic'
import palette from 'fullcalendar/themes/classic/palette.css?inline'
import theme from 'fullcalendar/themes/classic/theme.css?inline'
import timeGrid from 'fullcalendar/timegrid'
import { minutesToTime, timeToMinutes } from '../../src/lib/civilDate'
import type { Task } from '../../src/tasks'

/** FullCalendar's week, as large as the planner's, with events that can be dragged and the same keys. */
function showWeek(initialDate: string, tasks: Task[]) {
  // The box has to stay the last element, as the calendar is drawn into `lastElementChild`.
  document.body.innerHTML = `<style>${skeleton}${theme}${palette}</style><div style="width: 1360px"></div>`
  // A task at 11:00 with a duration of 60 ends at 12:00; one without a duration ends when it
  // starts.
  const calendar = new Calendar(document.body.lastElementChild as HTMLElement, {
    plugins: [timeGrid, interaction, classic],
    initialView: 'timeGridWeek',
    initialDate,
    height: 880,
    editable: true,
    eventClass: 'week-event',
    events: tasks.map(({ title, date, startTime, duration = 0 }) => ({
      title,
      start: `${date}T${startTime}`,
      end: `${date}T${minutesToTime(timeToMinutes(startTime) + duration)}`,
    })),
  })
  calendar.render()
  // Any key but the right arrow goes back a week.
  addEventListener('keydown', ({ key }) => (key === 'ArrowRight' ? calendar.next() : calendar.prev()))
}

Object.assign(window, { showWeek })
