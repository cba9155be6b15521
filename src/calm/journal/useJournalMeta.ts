import { useMemo } from 'react'
import { useCommands, useFeatureContext } from '../../core'
import type { JournalMeta } from '../calmRecords'
import { useStoredState } from '../useStoredState'
import { seenMeta, withSeenMeta } from './ownMeta'

/** What the journal keeps beside the notes of the days, for the user of this device. */
export function useJournalMeta() {
  const { notesReader } = useFeatureContext()
  const [stored, setStored] = useStoredState('hush-journal-meta', {})
  const journalMeta = useMemo(() => seenMeta(stored, notesReader), [stored, notesReader])
  const { now, set } = useCommands({
    now: () => seenMeta(setStored.now(), notesReader),
    /** False when the store refuses. */
    set: (change: (meta: JournalMeta) => JournalMeta): boolean =>
      setStored(meta => withSeenMeta(meta, change(seenMeta(meta, notesReader)), notesReader)),
  })
  const setJournalMeta = useMemo(
    () => Object.assign((change: Parameters<typeof set>[0]) => set(change), { now }),
    [set, now],
  )
  return { journalMeta, setJournalMeta }
}
