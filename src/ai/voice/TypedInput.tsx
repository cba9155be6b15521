import { isComposing } from '../../lib/composition'

interface TypedInputProps {
  text: string
  /** With an example. */
  hint: string
  onChange(text: string): void
  onEnter(): void
  isReadOnly: boolean
}

export function TypedInput({ text, hint, onChange, onEnter, isReadOnly }: TypedInputProps) {
  return (
    <textarea
      aria-label={hint}
      placeholder={hint}
      // biome-ignore lint/a11y/noAutofocus: whoever comes here wants to type
      autoFocus
      rows={3}
      enterKeyHint="go"
      readOnly={isReadOnly}
      value={text}
      onChange={event => onChange(event.target.value)}
      onKeyDown={event => {
        if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return
        event.preventDefault()
        if (!event.repeat) onEnter()
      }}
      className="field-sizing-content max-h-60 min-h-20 w-full resize-y field-frame p-3"
    />
  )
}
