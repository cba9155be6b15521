import { memo, Suspense, useLayoutEffect, useState } from 'react'
import { fetchedScreen, RestingSpace, useAppContext, useFeatureContext } from '../../core'
import { AddTaskButton, useClassicKeys } from '../../editing'
import { toDateKey } from '../../lib/civilDate'
import { FramesButton } from '../../routines'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useLanguage } from '../../ui/useLanguage'
import { BackToNow, TimelineZoomFlash, TrashTarget } from '../../views'
import { MainClassic } from '../classicForm'
import { NotesSheet } from '../NotesSheet'
import { CalendarArea } from './CalendarArea'
import { HeaderBar } from './HeaderBar'
import { SidePanel } from './SidePanel'
import { TitleBar } from './TitleBar'
import { useDeskPlaces } from './useDeskPlaces'

const GoalsDashboard = fetchedScreen(() => import('../../goalsSpace'), 'GoalsDashboard')

/** The classic layout on desks and tablets: the day and the inbox beside the calendar. */
export function ClassicDesktopShell() {
  const { isTablet } = useAppContext()
  useClassicKeys()
  return (
    <MainClassic form={isTablet ? 'tablet' : 'desktop'} places={useDeskPlaces()}>
      <Desk />
    </MainClassic>
  )
}

/** The keys and the places change with the view and the tab; that draws nothing here. */
const Desk = memo(function Desk() {
  return (
    <div
      lang={useLanguage()}
      className="flex h-[calc(100dvh-env(safe-area-inset-top))] flex-col [--gutter:4rem] [--header-row-height:2.75rem] max-zoomed-desk:[--gutter:80px] max-zoomed-desk:[--spacing-touch:44px]"
    >
      <TitleBar />
      <HeaderBar />
      <Spaces />
    </div>
  )
})

/** Whoever opens or leaves it doesn't draw all its tiles and cards anew. */
const goalsSpace = (
  <Suspense>
    <GoalsDashboard />
  </Suspense>
)

/** One is shown at a time. The other keeps its place: who comes back finds it as it was. */
function Spaces() {
  const { desktopSpace } = useFeatureContext()
  const { tabletListView, tabletRuzaView } = useAppContext()
  const isGoals = desktopSpace === 'goals'
  const [wasOpened, setOpened] = useState(isGoals)
  if (isGoals && !wasOpened) setOpened(true)
  useReturningFocus(isGoals)
  return (
    <div className="relative flex min-h-0 grow" {...useKeptFocus<HTMLDivElement>('[data-day-header] button')}>
      <div className={`flex min-w-0 grow ${isGoals ? 'set-aside' : ''}`}>
        <RestingSpace isResting={isGoals}>
          <main className="flex min-w-0 grow">
            <SidePanel />
            <CalendarArea />
          </main>
        </RestingSpace>
      </div>
      {wasOpened && (
        <div className={`absolute inset-0 flex ${isGoals ? '' : 'set-aside'}`}>
          <RestingSpace isResting={!isGoals}>{goalsSpace}</RestingSpace>
        </div>
      )}
      {!isGoals && (
        <>
          <BackToNow />
          <FramesButton />
          <AddTaskButton />
          <TrashTarget />
          <TimelineZoomFlash />
          {(tabletListView || tabletRuzaView) && <ListNotes />}
        </>
      )}
    </div>
  )
}

/** Who comes back to a space by a key goes on where the focus was in it. */
function useReturningFocus(isGoals: boolean) {
  const [left] = useState({ element: null as Element | null })
  useLayoutEffect(() => {
    const present = document.activeElement
    const isElsewhere = present !== document.body && !present?.closest('.set-aside')
    const back = left.element
    left.element = isElsewhere ? null : present
    if (!isElsewhere && back instanceof HTMLElement) back.focus({ preventScroll: true })
  }, [isGoals])
}

/** A tablet's lists have no room for notes beside their rows. */
function ListNotes() {
  const { visibleDates, tasksByDate, unscheduledTasks, todayAgenda } = useAppContext()
  const shown = visibleDates.flatMap(date => tasksByDate[toDateKey(date)] ?? [])
  const due = unscheduledTasks.filter(task => task.deadline)
  return <NotesSheet findTask={id => [...shown, ...due, ...todayAgenda].find(task => task.id === id)} />
}
