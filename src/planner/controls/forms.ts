import type { FormEvent } from 'react'

/** For `onSubmit` of a plain form, whose fields are read once: `textOf` answers a field's text, trimmed. */
export const withTexts =
  (submit: (textOf: (name: string) => string) => void) => (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault()
    const form = new FormData(event.currentTarget)
    submit(name => String(form.get(name) ?? '').trim())
  }

/** For the field that names a thing: to `required` alone, a space is a name. */
export const nameField = { required: true, pattern: '.*\\S.*', autoComplete: 'off' }

interface Choice {
  value: string | number
  label: string
}

/** A value that a form doesn't offer is one more choice, so that saving something else leaves it as it is. */
export const withOwnChoice = (choices: Choice[], own: Choice): Choice[] =>
  choices.some(choice => choice.value === own.value) ? choices : [...choices, own]
