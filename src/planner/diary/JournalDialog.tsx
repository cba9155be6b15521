/*
 * Edits the note of one day with its city and weather. The text is held in state, so that it can
 * follow the store until somebody types, while city and weather stay in the form and are read when
 * it is sent. Saving merges the typed text with the one stored by then and hands everything over
 * in a single call, whose answer chooses the message. Pin and card colour have buttons outside the
 * form and don't wait for it.
 */
import { Moon, Pin, PinOff, Sun } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { mergeText } from '../../lib/mergeText'
import { dailyNoteText } from '../../tasks'
import { Button } from '../../ui/Button'
import { Labelled } from '../../ui/Labelled'
import { TextField } from '../../ui/TextField'
import { withTexts } from '../controls/forms'
import { TextArea } from '../controls/TextArea'
import { ShellModal } from '../frame/ShellModal'
import { useShellNotes } from '../journal/useShellNotes'
import type { DialogProps } from '../screen'
import { useShell } from '../useShell'
import { notSavedText } from '../useStoredState'
import { ShellJournalCard } from './ShellJournalCard'

/** The note of one day, signed and with its place and weather. */
export function JournalDialog({ date }: DialogProps<'journal'>) {
  const { dailyNotes } = useAppContext()
  const { displayName, journalMeta, isJournalDark, setJournalDark, showShellToast } = useShell()
  const { saveNoteWithMeta, turnJournalPin } = useShellNotes()
  const note = dailyNotes[date]
  // A day without a record gets an empty one, so the fields start blank and the button offers to
  // pin.
  const meta = journalMeta[date] ?? {}

  // Derived on each render: while `typed` is null, a change to the note shows in the field by
  // itself.
  const stored = dailyNoteText(note)
  /** Null while the field shows what is stored; `base` is what was stored when the typing began. */
  const [typed, setTyped] = useState<{ text: string; base: string } | null>(null)

  // `base` stays as it was at the first keystroke. If "Rain" was stored, "Rain all day" is typed
  // and the store meanwhile holds "Rain, fog", the merge gets all three and can tell the two
  // changes apart. With nothing typed, the stored text goes along unchanged.
  const save = withTexts(textOf => {
    // Another window may have added to the note meanwhile.
    const text = typed ? mergeText(typed.base, typed.text, stored) : stored
    // Both fields go along even when emptied: an empty string overwrites the old city, where a
    // missing key would let it stand.
    const isKept = saveNoteWithMeta(date, text, { city: textOf('city'), weather: textOf('weather') })
    setTyped(null)
    showShellToast(isKept ? '日记已保存。' : notSavedText)
  })

  return (
    <ShellModal title={`${displayName} · 日记`} wide>
      <p className="mb-3 text-soft tabular-nums">{date}</p>
      <ShellJournalCard note={note} meta={meta} />
      <div className="my-2 flex flex-wrap justify-center text-sm">
        <Button
          look="text"
          onClick={() => {
            // Only a refusal needs words, since a turned pin shows in the button's own label.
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
      <form onSubmit={save} className="grid grid-cols-1 gap-4">
        <Labelled label="修改内容">
          <TextArea
            name="text"
            rows={5}
            maxLength={20_000}
            placeholder="写下想留下的那一句…"
            value={typed?.text ?? stored}
            onChange={({ target }) => setTyped({ text: target.value, base: typed?.base ?? stored })}
            className="max-h-80 min-h-36"
          />
        </Labelled>
        <div className="grid grid-cols-[2fr_3fr] gap-3 sm:grid-cols-2">
          <TextField
            name="city"
            label="城市（可选）"
            maxLength={50}
            placeholder="例如：广州"
            defaultValue={meta.city}
          />
          <TextField
            name="weather"
            label="当时的天气（可选）"
            maxLength={40}
            placeholder="例如：多云 · 30°C"
            defaultValue={meta.weather}
          />
        </div>
        <Button type="submit" look="primary">
          保存日记
        </Button>
        <p className="text-sm text-soft">天气保留写下那一刻的记录；暂时支持手动填写。</p>
      </form>
    </ShellModal>
  )
}
