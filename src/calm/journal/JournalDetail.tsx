/*
 * Shows one journal entry in full, with its actions and the private notes beneath it. What changes
 * an entry goes out through the actions that the caller passes in, and the changed entry comes
 * back as a prop. Only the text of an unfinished note is held here, under a key of its entry.
 */
import { ArrowLeft, Heart, Image, StickyNote } from 'lucide-react'
import { type FormEvent, type Ref, useRef } from 'react'
import type { HushProfile } from '../../accounts'
import { useUnsentText } from '../../core'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { shownNoteText } from '../../vaultText'
import { TextArea } from '../controls/TextArea'
import { ProfileAvatar } from '../profile/ProfileAvatar'
import { JournalEntryHeader } from './JournalEntryHeader'
import { type JournalActions, JournalMenu } from './JournalMenu'
import { JournalWeatherLine } from './JournalWeatherLine'
import { commentsOf, dateAndTime, formatEntryTime, hours, type JournalEntry } from './journalEntries'

// Four of them stand in a row on a phone.
const actionLook = 'gap-1.5! px-2! text-sm desk:px-3!'

interface JournalDetailProps {
  entry: JournalEntry
  profile: HushProfile
  actions: JournalActions
  /**
   * True while an image is being made. It changes the button's label and marks it as disabled for
   * assistive technology, but the button keeps its focus and its click handler, so the save action
   * can still be called meanwhile.
   */
  isDrawing: boolean
  /**
   * Called by the arrow in the header as well as by the history hook.
   */
  onBack(): void
}

export function JournalDetail({ entry, profile, actions, isDrawing, onBack }: JournalDetailProps) {
  // Created here because two distant parts need it: the button in the entry's footer moves the
  // focus to the field, which is drawn inside the form at the end of the page.
  const noteField = useRef<HTMLTextAreaElement>(null)
  // Used for the list and for the number on the button. With no notes the number is left out: a
  // plain 0 would be drawn by React, so it is turned into null.
  const comments = commentsOf(entry)
  // Ties the open entry to the browser's history, so that going back there returns to the list as
  // the arrow does.
  useHistoryBackClose({ key: 'journalEntry', onClose: onBack, coveredBy: '' })
  return (
    <>
      <header className="flex items-center gap-1">
        <IconButton label="返回日记列表" className="-ml-3" onClick={onBack}>
          <ArrowLeft size={20} />
        </IconButton>
        <h1 tabIndex={-1} className="min-w-0 truncate text-xl font-semibold outline-none">
          {profile.nickname} · 日记
        </h1>
      </header>
      <article className="grid grid-cols-1 gap-4 rounded-lg bg-surface p-5 pb-2 shadow-card desk:p-8 desk:pb-3">
        <JournalEntryHeader profile={profile} entry={entry} />
        <p className="text-lg whitespace-pre-line wrap-anywhere">{shownNoteText(entry.text)}</p>
        <div className="flex flex-wrap items-center justify-between gap-x-4 text-sm text-soft">
          <JournalWeatherLine entry={entry} />
          <time title={entry.timeZone} className="tabular-nums">
            {formatEntryTime(entry, dateAndTime)}
          </time>
        </div>
        <footer className="-mx-2 flex items-center border-t pt-2">
          <Button
            look="text"
            className={actionLook}
            aria-pressed={Boolean(entry.liked)}
            onClick={() => actions.turnLike(entry)}
          >
            <Heart size={18} fill={entry.liked ? 'currentColor' : 'none'} aria-hidden />
            {entry.liked ? '已喜欢' : '喜欢'}
          </Button>
          <Button look="text" className={actionLook} onClick={() => noteField.current?.focus()}>
            <StickyNote size={18} aria-hidden />
            小纸条 {comments.length || null}
          </Button>
          <Button look="text" className={actionLook} aria-disabled={isDrawing} onClick={() => actions.saveImage(entry)}>
            <Image size={18} aria-hidden />
            {isDrawing ? '生成中' : '存为图片'}
          </Button>
          <span className="ml-auto">
            <JournalMenu entry={entry} actions={actions} isDrawing={isDrawing} />
          </span>
        </footer>
      </article>
      <section aria-label="私人小纸条" className="grid grid-cols-1 gap-5 pt-2">
        {comments.map(comment => (
          <div key={comment.id} className="flex gap-3">
            <ProfileAvatar profile={profile} size="small" />
            <div className="min-w-0">
              <p className="text-sm">
                <b className="font-semibold">{profile.nickname}</b>{' '}
                <span className="text-soft">
                  {formatEntryTime({ createdAt: comment.createdAt }, { month: 'numeric', day: 'numeric', ...hours })}
                </span>
              </p>
              <p className="whitespace-pre-line wrap-anywhere">{comment.text}</p>
            </div>
          </div>
        ))}
        <CommentForm entryId={entry.id} fieldRef={noteField} onSend={text => actions.addComment(entry, text)} />
      </section>
    </>
  )
}

/**
 * The form knows nothing of the entry but its id; adding the note is left to the caller.
 */
interface CommentFormProps {
  entryId: string
  fieldRef: Ref<HTMLTextAreaElement>
  /** False when it could not be kept: the text stays in the field. */
  onSend(text: string): boolean
}

/**
 * Writes a new note. Enter makes a new line in the field, so a note is sent with the button, which
 * stays disabled while the text is blank.
 */
function CommentForm({ entryId, fieldRef, onSend }: CommentFormProps) {
  // The id in the key keeps the drafts apart: what was begun under one entry doesn't appear under
  // another.
  const [text, setText] = useUnsentText(`comment:${entryId}`)
  const send = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // The checks run in order: a text of spaces trims to nothing and is never sent, and the field
    // is emptied only after a true result. “ rest ” is sent as “rest”; if that fails, the field
    // still holds it with its spaces.
    if (text.trim() && onSend(text.trim())) setText('')
  }
  return (
    <form onSubmit={send} className="grid gap-2">
      <TextArea
        ref={fieldRef}
        aria-label="私人小纸条"
        rows={2}
        maxLength={1000}
        placeholder="给自己留张小纸条…"
        value={text}
        onChange={event => setText(event.target.value)}
        className="min-h-20"
      />
      <div className="flex items-center justify-between gap-4">
        <span className="text-sm text-soft">仅自己可见，不是公开评论。</span>
        <Button type="submit" disabled={!text.trim()}>
          发送
        </Button>
      </div>
    </form>
  )
}
