/*
 * Checks which sessions are due at a fixed moment, how one is described, and how its tasks are
 * counted. Two small builders make the projects, so each case names only the fields that matter to
 * it.
 */
import { expect, it } from 'vitest'
import { dueHyperZelvoSessions, sessionItem, sessionTaskCount } from './dueSessions'

/**
 * A Tuesday. Without a zone the text is read as local time, as the code under test does with its
 * dates.
 */
const now = new Date('2025-06-10T09:30')
const project = (id: string, hyperzelvo: object) => ({ id, title: id, hyperzelvo: { enabled: true, ...hyperzelvo } })
const once = (scheduledDate: string, scheduledTime?: string) => ({ isRecurring: false, scheduledDate, scheduledTime })

it('offers missed sessions first, then today’s by their start', () => {
  const due = dueHyperZelvoSessions(
    [
      project('late today', once('2025-06-10', '14:00')),
      project('early today', once('2025-06-10', '9:00')),
      project('over today', { ...once('2025-06-10', '08:00'), scheduledDuration: 30 }),
      project('last spring', once('2025-04-01', '20:00')),
      project('tomorrow', once('2025-06-11')),
      project('done', { ...once('2025-06-10'), completions: [{ date: '2025-06-10' }] }),
      project('weekly', { scheduledDays: ['monday'], scheduledTime: '10:00', createdAt: '2025-05-01T10:00:00Z' }),
      { id: 'none', title: 'none' },
    ],
    now,
  )
  // Missed ones are sorted by time of day, not by date: 8:00, 10:00, 20:00. The one from April
  // lies beyond the seven days looked back and is found by its own date. The 9:00 session lasts
  // the default 60 minutes, so at 9:30 it is not over.
  expect(due.map(({ project, date, isOverdue }) => [project.id, date, isOverdue])).toEqual([
    ['over today', '2025-06-10', true],
    ['weekly', '2025-06-09', true],
    ['last spring', '2025-04-01', true],
    ['early today', '2025-06-10', false],
    ['late today', '2025-06-10', false],
  ])
})

it('tells what a session is', () => {
  const [session] = dueHyperZelvoSessions(
    [project('p', { ...once('2025-06-10', '9:00'), scheduledDurationOverrides: { '2025-06-10': 45 } })],
    now,
  )
  expect(session && sessionItem(session)).toEqual({
    id: 'p',
    title: 'p',
    colorHex: '#4f46e5',
    startTime: '09:00',
    duration: 45,
    isOverdue: false,
    date: '2025-06-10',
  })
  const [untimed] = dueHyperZelvoSessions([project('p', once('2025-06-10'))], now)
  expect(untimed && sessionItem(untimed).startTime).toBe('')
})

it('counts template tasks until they have become tasks', () => {
  const date = '2025-06-10'
  const session = { project: project('p', { templateTasks: [{}, {}] }), date }
  const task = { id: 1, title: 'a', projectId: 'p' }
  // One open task and two templates make 3; the completed task and the other project's do not
  // count.
  expect(sessionTaskCount(session, [task, { ...task, completed: true }, { ...task, projectId: 'other' }])).toBe(3)
  // A task made for this date shows that the templates have been turned into tasks, so they no
  // longer count.
  expect(sessionTaskCount(session, [{ ...task, hyperzelvoSessionDate: date }])).toBe(1)
})
