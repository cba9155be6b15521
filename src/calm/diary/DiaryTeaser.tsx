/*
 * Shows a card with a small text field for one day's note and saves it without a button.
 * `useTypedNotes` holds the typed text beside the stored one; while the two differ, a timer saves
 * after a pause in typing. Leaving the field or opening the journal dialog saves without that
 * wait. The status line compares the same two texts to tell whether saving is still under way.
 */
import { ArrowRight, Feather } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { useAppContext, useSyncContext } from '../../core'
import { useTypedNotes } from '../../editing'
import { dailyNoteText } from '../../tasks'
import { Button } from '../../ui/Button'
import { Panel } from '../controls/Panel'
import { TextArea } from '../controls/TextArea'
import { dailyNotesKey, useCalmNotes } from '../journal/useCalmNotes'
import { useCalm } from '../useCalm'

/**
 * Milliseconds without a change of the text before it is saved.
 */
const restMs = 650

/** One line for the day. To be made anew for each day, so that no text moves to another. */
export const DiaryTeaser = ({ day }: { day: string }) => (
  <Panel
    caption="A QUIET NOTE"
    title="今日小日记"
    hint="写下一句，再打开你的署名日记卡片。"
    end={<Feather size={20} strokeWidth={1.5} className="mt-1 shrink-0 text-soft" aria-hidden />}
  >
    <DiaryField day={day} />
  </Panel>
)

function DiaryField({ day }: { day: string }) {
  const { dailyNotes } = useAppContext()
  const { unsavedKeys } = useSyncContext()
  const { openDialog } = useCalm()
  const { saveNoteWithMeta } = useCalmNotes()
  const stored = dailyNoteText(dailyNotes[day])
  const { text, setText, save } = useTypedNotes(`diary:${day}`, stored, typed => saveNoteWithMeta(day, typed), false)

  // The timer calls the `save` of the latest render, though `save` isn't a dependency of the
  // effect. As a dependency, a new function on each render would restart the wait.
  const saveAfterRest = useEffectEvent(save)
  useEffect(() => {
    if (text === stored) return
    const timer = setTimeout(() => saveAfterRest(), restMs)
    // Each change of the text clears the timer before, so steady typing leads to one save after
    // the last key.
    return () => clearTimeout(timer)
  }, [text, stored])

  // Nothing but spaces is stored as no note.
  const isStored = text === stored || (!text.trim() && !stored)
  // Matching texts alone don't prove that the note was kept: the key of the daily notes may still
  // be listed as unsaved.
  const keptState = unsavedKeys.includes(dailyNotesKey) ? (
    <span className="text-red">还没有保存</span>
  ) : (
    '已保存在这台设备'
  )
  return (
    <>
      <TextArea
        aria-label="今天的随想"
        rows={3}
        maxLength={20_000}
        placeholder="不必完整，一句话也算。"
        value={text}
        onChange={event => setText(event.target.value)}
        onBlur={save}
        className="max-h-80 min-h-26"
      />
      <div className="mt-1 flex items-center justify-between gap-3">
        <p role="status" className="text-sm text-soft">
          {isStored ? keptState : '正在保存…'}
        </p>
        <Button
          look="text"
          className="-mr-3 shrink-0 gap-1! px-3! text-sm"
          onClick={() => {
            // Saving goes first, since the dialog builds its form from the stored note.
            save()
            openDialog({ type: 'journal', date: day })
          }}
        >
          打开日记
          <ArrowRight size={16} aria-hidden />
        </Button>
      </div>
    </>
  )
}
