import { FileText, SquareArrowOutUpRight } from 'lucide-react'
import { type ReactNode, type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { useAppContext, useBusyWhile, useSyncContext } from '../../core'
import { type NoteSource, useNoteText } from '../../obsidian'
import type { TaskId } from '../../tasks'
import { Button } from '../../ui/Button'
import { afterPress } from '../../ui/heldPress'
import { isTypedInto } from '../../ui/lostField'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { NotesField } from './NotesField'
import { formatRelativeNoteTime } from './noteAge'

/** For a form around the note, which is saved or called off. */
export interface LinkedNoteHandle {
  /** Answers whether there is nothing left to be looked at. */
  save(): Promise<boolean>
  drop(): void
}

interface LinkedNoteProps {
  /** As a wiki link or a path names it. */
  name: string
  /** The whole note, or a part of it. Stays the same as long as the name does. */
  source: NoteSource
  /** The task in whose title it is linked. */
  owner?: TaskId
  placeholder: string
  loadingText?: string
  /** In place of a note that isn't there. Without it, typing makes the note. */
  missingText?: string
  /** In place of a note that can't be read. `error`: why, as far as that is known. */
  unreadableText(error?: string): string
  conflictText: string
  takesFocus?: boolean
  focusRequest?: number
  className: string
  onUnreadable?(): void
  /** After Shift+Enter. */
  onNoteSaved?(): void
  ref?: Ref<LinkedNoteHandle>
}

/** A note of the vault, to be read and written where it is linked. */
export function LinkedNote({
  name,
  source,
  owner,
  placeholder,
  missingText,
  className,
  ref,
  ...props
}: LinkedNoteProps) {
  const { takesFocus = false, focusRequest = 0, onUnreadable, onNoteSaved } = props
  const { t } = useTranslation()
  const language = useLanguage()
  const { thisMinute } = useAppContext()
  const { openInObsidian } = useSyncContext()
  const note = useNoteText(name, source)
  useImperativeHandle(ref, () => ({ save: note.save, drop: note.drop }))
  const shownName = (name.split('/').at(-1) ?? name).replace(/\.md$/, '')
  const editLabel = t('task.editWikiNote', { name: shownName })
  const [isOpen, setOpen] = useState(owner !== undefined && isTypedInto(owner, editLabel))
  const [answeredRequest, setAnsweredRequest] = useState(focusRequest)
  if (focusRequest !== answeredRequest) {
    setAnsweredRequest(focusRequest)
    setOpen(true)
  }
  const box = useRef<HTMLElement>(null)
  useBusyWhile(note.text !== note.origin)
  const isUnreadable = note.status === 'unreadable'
  const tell = useEffectEvent(() => onUnreadable?.())
  useEffect(() => {
    if (isUnreadable) tell()
  }, [isUnreadable])

  /** A form around the note saves it itself, or calls it off. */
  const save = () => ref || note.save()
  const isMissing = note.status === 'notFound' && missingText !== undefined
  const message: ReactNode =
    (note.status === 'loading' && (props.loadingText ?? t('common.loading'))) ||
    (isUnreadable && props.unreadableText(note.reason)) ||
    (isMissing && missingText)
  return (
    <section ref={box}>
      <header className="mb-1 flex flex-wrap items-center gap-x-2 text-sm text-soft">
        <span className="flex max-w-full items-center gap-2" title={name}>
          <FileText size={16} className="shrink-0" />
          <span className="truncate font-medium text-ink">{shownName}</span>
        </span>
        <span className="shrink-0">{formatRelativeNoteTime(note.lastModified, thisMinute, language)}</span>
        <Button
          look="text"
          className="-my-2 -mr-2 ml-auto shrink-0"
          title={t('task.openWikiNoteInObsidian', { name: shownName })}
          onClick={() => openInObsidian(name)}
        >
          <SquareArrowOutUpRight size={16} />
          {t('task.openInObsidian')}
        </Button>
      </header>
      {note.hasConflict && (
        <p role="alert" className="mb-1 text-sm text-gold">
          {props.conflictText}
        </p>
      )}
      {message ? (
        <p className="text-soft">{message}</p>
      ) : (
        <NotesField
          label={editLabel}
          editLabel={editLabel}
          placeholder={placeholder}
          text={note.text}
          onChange={text => {
            setOpen(true)
            note.setText(text)
          }}
          isEditing={isOpen || note.hasConflict || !note.origin}
          onEdit={() => setOpen(true)}
          onLeave={() => {
            save()
            // Not when the focus is only in another window for a while.
            const close = () => box.current?.contains(document.activeElement) || setOpen(false)
            setTimeout(() => afterPress(close))
          }}
          onFinish={() => {
            save()
            setOpen(false)
            onNoteSaved?.()
          }}
          takesFocus={takesFocus}
          focusRequest={answeredRequest}
          className={className}
        />
      )}
    </section>
  )
}
