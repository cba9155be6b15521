/*
 * Covers the life of unsaved diary words as pure functions: typing, reading them back after a
 * reload, and the draft that saving writes. The cases share one opened form and one fixed clock,
 * so the expected stamps are exact. `entry` has another date than the form, which shows that
 * untouched fields come from the stored entry.
 */
import { expect, it } from 'vitest'
import { type DiaryForm, draftToSave, readUnsaved, withRefused, withTyped } from './unsavedDiary'

const now = new Date('2025-03-03T12:34:00Z')
const opened: DiaryForm = {
  id: 'entry:1',
  legacy: false,
  date: '2025-03-03',
  text: 'Fog',
  city: '广州',
  weather: '',
  timeZone: 'Asia/Shanghai',
}
const typed = (fields: Partial<DiaryForm>) => withTyped(null, opened, fields, now) ?? expect.fail()
const entry = { id: 'entry:1', legacy: false, date: '2025-03-02', text: 'Fog' }

it('is nothing once the form shows again what it opened with', () => {
  const unsaved = typed({ text: 'Fog and rain' })
  expect(withTyped(unsaved, opened, { text: 'Fog' }, now)).toBeNull()
  const kept = JSON.stringify(unsaved)
  expect(readUnsaved(kept, opened)).toEqual(unsaved)
  // The store already holds what was typed, so nothing is left to offer.
  expect(readUnsaved(kept, { ...opened, text: 'Fog and rain' })).toBeNull()
})

it('saves what was changed, over what another window has made of the entry', () => {
  const begunAt = now.toISOString()
  const changed = { ...entry, text: 'Morning\nFog' }
  // The trimmed "Fog\nRain" is merged with "Morning\nFog" over the common base "Fog", so both
  // additions survive.
  expect(draftToSave(typed({ text: 'Fog\nRain ' }), changed)).toEqual({ ...entry, text: 'Morning\nFog\nRain', begunAt })
  expect(draftToSave(typed({ city: ' 杭州' }), changed)).toEqual({ ...changed, city: '杭州', begunAt })
  expect(draftToSave({ opened, typed: opened, begunAt }, changed)).toEqual({ ...changed, begunAt })
  expect(draftToSave(typed({ city: '杭州' }), undefined)).toEqual({ ...opened, city: '杭州', begunAt })
})

it('does not join a text with itself that the store has refused before', () => {
  const refused = withRefused(typed({ text: 'Fog, rain' }), 'Fog, rain')
  const later = withTyped(refused, opened, { text: 'Fog, rain, sun' }, now) ?? expect.fail()
  // The current text equals the refused one, so merging is skipped and the typed text stands
  // alone.
  expect(draftToSave(later, { ...entry, text: 'Fog, rain' }).text).toBe('Fog, rain, sun')
  expect(draftToSave(later, entry).text).toBe('Fog, rain, sun')
  // Nothing was typed, but after a reload the store holds none of it.
  const untouched = withRefused({ opened, typed: opened, begunAt: '' }, 'Fog')
  // An untouched refused text gets an empty base, so "Fog" counts as typed.
  expect(draftToSave(untouched, entry).text).toBe('Fog')
  expect(draftToSave(untouched, { ...entry, text: 'Sun' }).text).toBe('Sun\n\nFog')
})
