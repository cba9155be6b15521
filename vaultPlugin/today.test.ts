import { expect, it, vi } from 'vitest'
import { eventsOfDay } from './today'

vi.mock('obsidian', () => ({}))

it('shows the owner of the vault no appointments of others in the household', () => {
  const date = '2026-03-11'
  const projections = ['ann', 'ben', undefined].map(userSyncId => ({
    userSyncId,
    events: [{ date, title: `of ${userSyncId}`, startTime: '10:00' }],
  }))
  const titles = (owner: string | null) => eventsOfDay(projections, date, owner).map(({ title }) => title)
  expect(titles('ann')).toEqual(['of ann', 'of undefined'])
  expect(titles(null)).toHaveLength(3)
})
