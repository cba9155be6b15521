import { useEffect, useState } from 'react'
import { plainTitle } from '../../lib/titleText'
import { phoneBridge } from '../../platform/bridges'
import { type Task, uncompleted, type VisibilityTest, withoutShownEvents } from '../../tasks'

interface SearchedPlanner {
  dataLoaded: boolean
  today: string
  tasks: Task[]
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
}

const longestNotes = 500

function tellPhone(items: string) {
  try {
    phoneBridge()?.indexSpotlight?.(items)
  } catch {
    // The phone's search finds what it has found so far.
  }
}

/** The phone's own search finds what is still to be done. */
export function usePhoneSearch({ dataLoaded, today, tasks, unscheduledTasks, isVisibleForUser }: SearchedPlanner) {
  const [memory] = useState({ told: '' })

  useEffect(() => {
    if (!dataLoaded || !phoneBridge()?.indexSpotlight) return
    // The page shows a change before the phone hears of it.
    const timer = setTimeout(() => {
      const found = [...uncompleted(withoutShownEvents(tasks)), ...uncompleted(unscheduledTasks)]
        .filter(task => !task.archived && (!task.date || task.date >= today) && isVisibleForUser(task))
        .map(({ id, title, date, notes }) => ({
          id: String(id),
          title: plainTitle(title),
          date: date || undefined,
          notes: notes?.slice(0, longestNotes).replace(/\p{Surrogate}$/u, '') || undefined,
        }))
      const items = JSON.stringify(found)
      if (items === memory.told) return
      memory.told = items
      tellPhone(items)
    })
    return () => clearTimeout(timer)
  }, [dataLoaded, today, tasks, unscheduledTasks, isVisibleForUser, memory])

  // Whoever signs out or erases everything leaves no plans in the phone's search.
  useEffect(
    () => () => {
      if (memory.told) tellPhone('[]')
    },
    [memory],
  )
}
