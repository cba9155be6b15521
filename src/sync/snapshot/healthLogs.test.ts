/*
 * Checks that counts and timestamps of health-fed habits go, while data with nothing to remove
 * come back as the very same object.
 */
import { expect, it } from 'vitest'
import { stripHealthSourcedLogs } from './healthLogs'

/**
 * The id 7 is a number here but a text key in the logs, so both must match as strings.
 */
const habits = [{ id: 7, source: 'healthKit' }, { id: 'tea' }]

it('leaves out what a health app has counted, and nothing else', () => {
  const data = {
    habits,
    habitLogs: { '2026-03-10': { 7: 8000, tea: 2 }, '2026-03-11': { 7: 100 } },
    habitLogTimestamps: { '2026-03-10:7': 'noon', '2026-03-10:tea': 'noon' },
    tasks: [],
  }
  expect(stripHealthSourcedLogs(data)).toEqual({
    ...data,
    habitLogs: { '2026-03-10': { tea: 2 }, '2026-03-11': {} },
    habitLogTimestamps: { '2026-03-10:tea': 'noon' },
  })
})

it.each([{ habits: [{ id: 'tea' }], habitLogs: {} }, { habits }, {}])('keeps %j as it is', data =>
  expect(stripHealthSourcedLogs(data)).toBe(data),
)
