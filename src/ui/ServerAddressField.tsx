import type { ClipboardEvent, ReactNode } from 'react'
import { TextField } from './TextField'
import { useCommittedText } from './useCommittedText'

interface ServerAddressFieldProps {
  label: string
  hint?: ReactNode
  placeholder?: string
  value: string
  onCommit(address: string): void
  /** Whether there is a text. What belongs to an address has to be there when Tab leads on. */
  onType?(hasText: boolean): void
  /** Turns an address of another kind into one that can be asked, while it is typed. */
  translate?(typed: string): string
}

/**
 * The address of a server, which is asked as soon as the address counts: so half a one never does, also while the user
 * copies the rest in another window.
 */
export function ServerAddressField({ value, onCommit, onType, translate, ...field }: ServerAddressFieldProps) {
  const { onChange, ...text } = useCommittedText(
    value,
    typed => onCommit(typed.trim()),
    () => false,
  )
  function change(typed: string) {
    onChange({ target: { value: translate?.(typed) ?? typed } })
    onType?.(typed.trim() !== '')
  }
  /** Such an address takes the place of whatever stands there. */
  function paste(event: ClipboardEvent<HTMLInputElement>) {
    const pasted = event.clipboardData.getData('text').trim()
    if (!translate || translate(pasted) === pasted) return
    event.preventDefault()
    change(pasted)
  }
  return (
    <TextField
      type="url"
      inputMode="url"
      autoCapitalize="none"
      autoCorrect="off"
      spellCheck={false}
      autoComplete="off"
      {...field}
      {...text}
      onChange={({ target }) => change(target.value)}
      onPaste={paste}
    />
  )
}
