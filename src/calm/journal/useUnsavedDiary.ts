import { useEffect, useEffectEvent, useState } from 'react'
import { useLeaveQuestion, useSharedState, useUnsentKey } from '../../core'
import { desktopBridge, plannerDesktop } from '../../platform/bridges'
import { readSession, writeSession } from '../../platform/sessionStore'
import { notSavedText } from '../useStoredState'
import type { JournalDraft } from './noteChanges'
import { type DiaryForm, draftToSave, readUnsaved, type UnsavedDiary, withRefused, withTyped } from './unsavedDiary'

/** A form of the diary: it shows `stored` until something is typed, and the window keeps that until it is saved. */
export function useUnsavedDiary(stored: DiaryForm, notify: (text: string) => void) {
  const key = useUnsentKey(`diary:${stored.id ?? 'new'}`)
  const [left] = useState(() => readUnsaved(readSession(key), stored))
  const [unsaved, setUnsaved] = useSharedState(left)
  // A desktop shell asks nothing: its window would just stay open.
  useLeaveQuestion(unsaved !== null && !desktopBridge() && !plannerDesktop())

  // Whoever closes the form may take it for saved, and the words end with their window.
  const tellUnsaved = useEffectEvent(() => {
    const waiting = setUnsaved.now()
    if (waiting) notify(waiting.refused === undefined ? '日记还没有保存。关掉页面前，请再打开保存。' : notSavedText)
  })
  useEffect(() => () => tellUnsaved(), [])

  // Written with each letter: as the form goes, it would write once more what has just been saved.
  function keep(next: UnsavedDiary | null) {
    writeSession(key, next && JSON.stringify(next))
    setUnsaved(next)
  }
  return {
    draft: unsaved?.typed ?? stored,
    /** It was there when the form opened. */
    isLeftOver: left !== null && unsaved?.begunAt === left.begunAt,
    change: (fields: Partial<DiaryForm>) => keep(withTyped(setUnsaved.now(), stored, fields, new Date())),
    drop: () => keep(null),
    /** `current` is the entry as it is now, if it still is. What `write` refuses stays in the form. */
    save(current: Parameters<typeof draftToSave>[1], write: (draft: JournalDraft) => boolean) {
      const latest = setUnsaved.now() ?? { opened: stored, typed: stored, begunAt: new Date().toISOString() }
      const draft = draftToSave(latest, current)
      keep(write(draft) ? null : withRefused(latest, draft.text))
    },
  }
}
