import { type ComponentProps, useImperativeHandle, useRef, useState } from 'react'
import { useFieldText } from '../../ui/useFieldText'

interface TextAreaProps extends ComponentProps<'textarea'> {
  value?: string
}

/**
 * A field for whole sentences. It grows with them, or can be pulled where the browser doesn't do that. It looks like the
 * other fields, and wants a label of its own.
 */
export function TextArea({ className = '', ref, value, defaultValue = '', ...rest }: TextAreaProps) {
  const { maxLength = Number.POSITIVE_INFINITY } = rest
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current as HTMLTextAreaElement)
  useFieldText(field, value)
  const [first] = useState(value ?? defaultValue)
  const [typedLength, setTypedLength] = useState(String(defaultValue).length)
  const length = value === undefined ? typedLength : value.length
  return (
    <span className="grid gap-1">
      <textarea
        ref={field}
        defaultValue={first}
        className={`field-sizing-content w-full resize-none not-supports-[field-sizing:content]:resize-y rounded-md border border-edge bg-surface px-3 py-2 [text-wrap-style:stable] transition-colors focus:border-accent focus:outline-1 focus:outline-offset-0 focus:outline-accent ${className}`}
        onInput={event => setTypedLength(event.currentTarget.value.length)}
        {...rest}
      />
      {/* Browsers cut what is too long without a word. */}
      {length >= maxLength && (
        <span role="status" className="text-sm text-red">
          这里最多写 {maxLength.toLocaleString('zh-CN')} 字，超出的部分放不进来。
        </span>
      )}
    </span>
  )
}
