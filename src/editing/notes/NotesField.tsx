import { ExternalLink } from 'lucide-react'
import { type FocusEvent, type Ref, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { isComposing } from '../../lib/composition'
import { isSingleWebAddress } from '../../lib/titleText'
import { NotesMarkup } from '../../ui/NotesMarkup'
import { OutsideLink } from '../../ui/OutsideLink'
import { useFieldText } from '../../ui/useFieldText'
import { useTranslation } from '../../ui/useTranslation'

interface NotesFieldProps {
  label: string
  /** Of the button that begins to edit; "Edit" and the label, if left out. */
  editLabel?: string
  placeholder: string
  text: string
  onChange(text: string): void
  /** Shown as text to read, the notes become a field when they are pressed. */
  isEditing: boolean
  onEdit(): void
  /** The focus leaves the field, or the window. */
  onLeave(event: FocusEvent): void
  /** Shift+Enter. */
  onFinish(): void
  /** As soon as it is there to be written in. */
  takesFocus: boolean
  /** Where the writing begins, if not at the end. */
  caret?: number
  /** Counted up to bring the focus here again. */
  focusRequest?: number
  /** The least height, and whether the field can be made higher. */
  className: string
}

/** Notes, to be read or to be written. */
export function NotesField({
  label,
  editLabel,
  placeholder,
  text,
  onChange,
  isEditing,
  onEdit,
  onLeave,
  onFinish,
  takesFocus,
  caret = -1,
  focusRequest = 0,
  className,
}: NotesFieldProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  const editButton = useRef<HTMLButtonElement>(null)
  const [last] = useState({ isEditing: isEditing && !takesFocus, focusRequest })

  // A template gives way to the note that arrives from the vault: that is written on at its end.
  useLayoutEffect(() => {
    const shown = field.current
    if (caret < 0 && shown === document.activeElement && shown?.value !== text) shown?.setSelectionRange(-1, -1)
  }, [caret])
  useFieldText(field, text)

  // Between reading and writing, the focus goes along, unless it has gone elsewhere.
  useEffect(() => {
    if (isEditing === last.isEditing && focusRequest === last.focusRequest) return
    const isAsked = focusRequest !== last.focusRequest
    Object.assign(last, { isEditing, focusRequest })
    // A note in the vault can open by itself, while somebody types elsewhere.
    if (!isAsked && document.activeElement?.matches('input, textarea')) return
    if (document.activeElement === document.body) editButton.current?.focus()
    field.current?.focus({ preventScroll: true })
    field.current?.setSelectionRange(caret, caret)
  }, [last, isEditing, focusRequest])

  if (isEditing) {
    return (
      <textarea
        ref={field}
        aria-label={label}
        placeholder={placeholder}
        onChange={event => onChange(event.target.value)}
        onBlur={onLeave}
        onKeyDown={event => {
          if (event.key !== 'Enter' || !event.shiftKey || isComposing(event.nativeEvent)) return
          event.preventDefault()
          onFinish()
        }}
        className={`block field-sizing-content max-h-[50dvh] w-full field-frame px-3 py-2 ${className}`}
      />
    )
  }
  return (
    <NotesText ref={editButton} label={label} editLabel={editLabel} text={text} onEdit={onEdit} className={className} />
  )
}

interface NotesTextProps extends Pick<NotesFieldProps, 'label' | 'editLabel' | 'text' | 'onEdit' | 'className'> {
  /** The button that has the focus in place of the text. */
  ref: Ref<HTMLButtonElement>
}

/** Notes to be read. A press begins to edit them. */
export function NotesText({ ref, label, editLabel, text, onEdit, className }: NotesTextProps) {
  const { t } = useTranslation()
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: by keys, the button in it
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      className={`relative cursor-text rounded-md border px-3 py-2 wrap-anywhere transition-colors hover:border-edge ${className}`}
      onClick={onEdit}
    >
      {isSingleWebAddress(text) ? (
        <OutsideLink href={text.trim()} className="text-accent">
          {text.trim()} <ExternalLink size="1em" className="inline align-[-0.125em]" />
        </OutsideLink>
      ) : (
        <NotesMarkup text={text} />
      )}
      <button
        ref={ref}
        type="button"
        aria-label={editLabel}
        className="sr-only rounded-md bg-surface px-2 text-accent focus-visible:not-sr-only focus-visible:absolute! focus-visible:top-1 focus-visible:right-1"
      >
        {t('common.edit')} <span className="sr-only">{label}</span>
      </button>
    </div>
  )
}
