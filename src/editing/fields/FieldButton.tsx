import type { ComponentProps, ReactNode } from 'react'
import { useTranslation } from '../../ui/useTranslation'
import type { EditorField } from '../editorModel'

/** What stands in the form for a field. */
export interface FieldProps {
  field: EditorField
  /** On a phone the form is a sheet: what opens in it opens upwards. */
  isInSheet: boolean
  /** Of all fields one at a time has something open. */
  isOpen: boolean
  setOpen(isOpen: boolean): void
}

interface FieldButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  field: Pick<EditorField, 'label' | 'text' | 'isDisabled'>
  /** Shows the value in another way than as text. */
  children?: ReactNode
}

/** A field that is changed elsewhere: its button shows the value and leads there. */
export function FieldButton({ field, className = '', children, ...button }: FieldButtonProps) {
  const { t } = useTranslation()
  const { label, text, isDisabled } = field
  return (
    <div className="grid min-w-0 grid-cols-1 content-start gap-1">
      <span aria-hidden className="truncate text-sm text-soft">
        {label}
      </span>
      <button
        type="button"
        aria-label={t('common.fieldWithValue', { field: label, value: text })}
        disabled={isDisabled}
        className={`flex min-h-touch w-full items-center rounded-md border border-edge bg-surface px-3 py-0.75 text-left transition-colors hover:bg-well disabled:border-line disabled:bg-well disabled:text-soft ${className}`}
        {...button}
      >
        {children ?? (
          <span title={text} className="line-clamp-4 leading-4.5">
            {text}
          </span>
        )}
      </button>
    </div>
  )
}
