import type { ComponentProps } from 'react'

/** A field for whole sentences, which grows with them. It looks like the other fields, and wants a label of its own. */
export function TextArea({ className = '', ...field }: ComponentProps<'textarea'>) {
  return (
    <textarea
      className={`field-sizing-content w-full resize-none rounded-md border border-edge bg-surface px-3 py-2 [text-wrap-style:stable] transition-colors focus:border-accent focus:outline-1 focus:outline-offset-0 focus:outline-accent ${className}`}
      {...field}
    />
  )
}
