// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { unsentTexts } from './unsentTexts'

const diary = (text: string) =>
  JSON.stringify({ typed: { date: '2025-03-04', text, legacy: true }, begunAt: '2025-03-04T09:00:00.000Z' })

it('makes entries of the diary that was not saved, and takes all unsent texts along or away', () => {
  sessionStorage.setItem('other', 'stays')
  sessionStorage.setItem('hush-unsent:guest:diary:2025-03-04', diary('Half an hour'))
  // Nothing is left of a lone space once it is trimmed, so this draft yields no entry below.
  sessionStorage.setItem('hush-unsent:guest:diary:new', diary(' '))
  sessionStorage.setItem('hush-unsent:guest:quick', 'Buy mil')
  // Moves the diary keys too; they are still found afterwards, as the diary's pattern takes any
  // owner.
  unsentTexts.handOver('ann')
  expect(sessionStorage.getItem('hush-unsent:ann:quick')).toBe('Buy mil')
  expect(Object.values(unsentTexts.diary(new Date('2025-03-05T09:00:00Z')))).toMatchObject([
    {
      date: '2025-03-04',
      text: 'Half an hour',
      createdAt: '2025-03-04T09:00:00.000Z',
      updatedAt: '2025-03-05T09:00:00.000Z',
    },
  ])
  // Removes by prefix, blank draft included, so a key without it stays.
  unsentTexts.clear()
  expect(Object.keys(sessionStorage)).toEqual(['other'])
})
