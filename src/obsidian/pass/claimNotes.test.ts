/*
 * Runs `claimNotes` for ann over a single agreed day, with a different state of everybody's note
 * in each case, and compares the whole result. That result then goes through a second claim, which
 * must change nothing.
 */
import { expect, it } from 'vitest'
import type { DailyNote } from '../../tasks'
import { claimNotes } from './claimNotes'

const day = '2026-03-10'
const now = new Date('2026-03-11T09:00:00Z')
const before = '2026-03-10T09:00:00.000Z'
const agreed = { [day]: { text: 'Rain\nDentist', lastModified: before } }
/**
 * Keeps the time of everybody's note, not that of the claim.
 */
const own = { text: 'Rain\nDentist', lastModified: before, fromObsidian: true }
/**
 * Takes the place of everybody's note once nothing is left of it. Its empty text doesn't equal the
 * agreed one, so a later claim leaves it alone.
 */
const marker = { text: '', lastModified: now.toISOString(), deleted: true, fromObsidian: true }

// A row holds its name, everybody's note and all notes after the claim.
it.each<[string, DailyNote, object]>([
  [
    'a note as it stands in the vault',
    { text: 'Rain\nDentist', lastModified: before, fromObsidian: true },
    { [day]: marker, [`${day}:ann`]: own },
  ],
  [
    'what was typed beside it stays everybody’s',
    { text: 'Rain\nDentist\nMilk', lastModified: before, typedOver: 'Rain\nDentist' },
    { [day]: { text: 'Milk', lastModified: now.toISOString(), typedOver: '' }, [`${day}:ann`]: own },
  ],
  [
    'a day that another vault’s person has taken',
    { ...marker, lastModified: before },
    { [day]: { ...marker, lastModified: before }, [`${day}:ann`]: own },
  ],
  [
    'nothing of what everybody’s note says as theirs does',
    { text: 'Rain\nMilk', lastModified: before, typedOver: '' },
    { [day]: { text: 'Rain\nMilk', lastModified: before, typedOver: '' } },
  ],
  [
    'nothing that was typed beside another vault’s text',
    { text: 'Sun\nDentist', lastModified: before, typedOver: 'Sun' },
    { [day]: { text: 'Sun\nDentist', lastModified: before, typedOver: 'Sun' }, [`${day}:ann`]: own },
  ],
  [
    'nothing of a note that never was in a vault',
    { text: 'Milk', lastModified: before },
    { [day]: { text: 'Milk', lastModified: before } },
  ],
])('gives the vault’s person %s', (_, note, claimed) => {
  const notes = claimNotes({ [day]: note }, agreed, 'ann', now)
  expect(notes).toEqual(claimed)
  // `toBe` asks for the same object: a claim with nothing to do must not copy the notes.
  expect(claimNotes(notes, agreed, 'ann', now)).toBe(notes)
})
