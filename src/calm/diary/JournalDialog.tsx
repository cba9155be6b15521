/*
 * Shows the day's note as a card and, below it, a form to change its text, city and weather. The
 * note and its meta record are joined into one entry, from which the draft starts; typing changes
 * only the draft, while the card goes on showing what is stored. Submitting hands the draft
 * through `save` to `saveJournalEntry`. Pinning and the card's colours work at once, apart from
 * the form.
 */
import { Moon, Pin, PinOff, Sun } from 'lucide-react'
import type { FormEvent } from 'react'
import { useAppContext } from '../../core'
import { NoteBeside } from '../../editing'
import { dailyNoteText } from '../../tasks'
import { Button } from '../../ui/Button'
import { Labelled } from '../../ui/Labelled'
import { TextField } from '../../ui/TextField'
import { TextArea } from '../controls/TextArea'
import { UnsavedNotice } from '../controls/UnsavedNotice'
import { CalmModal } from '../frame/CalmModal'
import { recordOfDay } from '../journal/journalEntries'
import { diaryFormOf } from '../journal/unsavedDiary'
import { useCalmNotes } from '../journal/useCalmNotes'
import { useUnsavedDiary } from '../journal/useUnsavedDiary'
import type { DialogProps } from '../screen'
import { useCalm } from '../useCalm'
import { notSavedText } from '../useStoredState'
import { ShellJournalCard } from './ShellJournalCard'

/** The note of one day, signed and with its place and weather. */
export function JournalDialog({ date }: DialogProps<'journal'>) {
  // The note's text lives in the planner's daily notes, while its place, weather, pin and time
  // come from the calm layout's own `journalMeta`. Both are looked up by the same date.
  const { dailyNotes } = useAppContext()
  const { displayName, journalMeta, isJournalDark, setJournalDark, showShellToast } = useCalm()
  const { saveJournalEntry, turnJournalPin } = useCalmNotes()
  const note = dailyNotes[date]
  const meta = recordOfDay(journalMeta, date)
  // The spread stands first so that the day's id, date and text win over fields of the same name
  // in the meta record. The date serves as the id, as there is one such note a day.
  const entry = { ...meta, id: date, date, text: dailyNoteText(note), legacy: true }
  // `isLeftOver` brings up the notice above the form, whose confirmed button calls `drop`. The
  // hook gets `showShellToast` too, so it can speak to the user by itself.
  const { draft, isLeftOver, change, drop, save } = useUnsavedDiary(diaryFormOf(entry, new Date()), showShellToast)

  // Without `preventDefault` the browser would submit the form itself and load the page anew.
  const submit = (event: FormEvent) => {
    event.preventDefault()
    // A day without text passes undefined, which tells `save` that there is no earlier entry to
    // compare with or replace. The callback gets the entry to store and must answer whether it was
    // kept.
    save(entry.text ? entry : undefined, toSave => {
      // Null is the answer of a refused save. The boolean goes both to the toast and back to
      // `save`, so the two can't disagree about the outcome.
      const isKept = saveJournalEntry(toSave) !== null
      showShellToast(isKept ? '日记已保存。' : notSavedText)
      return isKept
    })
  }

  return (
    <CalmModal title={`${displayName} · 日记`} wide>
      <p className="mb-3 text-soft tabular-nums">{date}</p>
      <ShellJournalCard date={date} note={note} meta={meta} />
      <div className="my-2 flex flex-wrap justify-center text-sm">
        <Button
          look="text"
          onClick={() => {
            // A pin that was turned shows in the button itself, so only a failure needs a toast.
            if (!turnJournalPin(date)) showShellToast(notSavedText)
          }}
        >
          {meta.pinned ? <PinOff size={18} aria-hidden /> : <Pin size={18} aria-hidden />}
          {meta.pinned ? '取消置顶' : '置顶日记'}
        </Button>
        <Button look="text" onClick={() => setJournalDark(!isJournalDark)}>
          {isJournalDark ? <Sun size={18} aria-hidden /> : <Moon size={18} aria-hidden />}
          {isJournalDark ? '浅色卡片' : '深色卡片'}
        </Button>
      </div>
      <form onSubmit={submit} className="grid grid-cols-1 gap-4">
        {isLeftOver && <UnsavedNotice onDrop={drop} />}
        <Labelled label="修改内容">
          <TextArea
            rows={5}
            maxLength={20_000}
            placeholder="写下想留下的那一句…"
            value={draft.text}
            onChange={event => change({ text: event.target.value })}
            className="max-h-80 min-h-36"
          />
        </Labelled>
        <NoteBeside date={date} title="所有人" />
        <div className="grid field-columns gap-3">
          <TextField
            label="城市（可选）"
            maxLength={50}
            placeholder="例如：广州"
            value={draft.city}
            onChange={event => change({ city: event.target.value })}
          />
          <TextField
            label="当时的天气（可选）"
            maxLength={40}
            placeholder="例如：多云 · 30°C"
            value={draft.weather}
            onChange={event => change({ weather: event.target.value })}
          />
        </div>
        <Button type="submit" look="primary">
          保存日记
        </Button>
        <p className="text-sm text-soft">天气保留写下那一刻的记录；暂时支持手动填写。</p>
      </form>
    </CalmModal>
  )
}
