/*
 * Checks how a session's template tasks become real tasks: once for a project and date, and with
 * ids that depend on the template and not on its place in the list.
 */
import { expect, it } from 'vitest'
import type { Goal, Project } from '../../goals'
import type { Task } from '../../tasks'
import { newTemplateTasks } from './templateTasks'

const date = '2026-03-11'
const project = {
  id: 'p',
  title: 'Garden',
  status: 'active',
  goalId: 'g',
  hyperzelvo: {
    enabled: true,
    templateTasks: [{ id: '1', name: 'Weed', notes: '' }, { id: '2', name: 'Water', notes: 'Not the cactus' }, null],
  },
} as Project
const goals = [{ id: 'g', title: 'Home', color: 'bg-green-500' }] as Goal[]
/**
 * Since `idOf` returns its source unchanged, the ids below show exactly what they are built from.
 */
const moment = { now: new Date('2026-03-11T08:00:00Z'), idOf: (source: string) => source }
const make = (tasks: Partial<Task>[] = []) => newTemplateTasks(project, date, { tasks: tasks as Task[], goals }, moment)

it('makes the tasks of a date once, wherever they stand', () => {
  const made = make()
  expect(made).toMatchObject([
    { title: 'Weed', color: 'bg-green-500', projectId: 'p', hyperzelvoSessionDate: date, completed: false },
    { title: 'Water', notes: 'Not the cactus' },
  ])
  expect(made[0]).not.toHaveProperty('notes')
  const [planned] = made
  // The session date marks the task as made, not the day on which it is planned.
  expect(make([{ ...planned, date: '2026-03-20', startTime: '10:00' }])).toEqual([])
  expect(make([{ ...planned, hyperzelvoSessionDate: '2026-03-04' }])).toHaveLength(2)
})

it('gives each template an id that is the same on every device', () => {
  const idsOf = (...templateTasks: object[]) => {
    const sessions = { ...project, hyperzelvo: { enabled: true, templateTasks } }
    return newTemplateTasks(sessions, date, { tasks: [], goals }, moment).map(({ id }) => id)
  }
  const [weed, water] = [
    { id: '1', name: 'Weed' },
    { id: '2', name: 'Water' },
  ]
  expect(idsOf(water, weed)).toEqual(idsOf(weed, water).toReversed())
  // The sources end in 1-0, 1-1, undefined-0 and undefined-1: a counter among templates of equal
  // id keeps them apart.
  expect(new Set(idsOf(weed, weed, { name: 'Dig' }, { name: 'Rake' })).size).toBe(4)
})
