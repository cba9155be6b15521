import type { ChangeEvent, FormEvent } from 'react'
import { type PassingFields, useKeptForm } from '../../core'

/** For `onSubmit` of a plain form, whose fields are read once: `textOf` answers a field's text, trimmed. */
export const withTexts =
  (submit: (textOf: (name: string) => string) => void) => (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault()
    const form = new FormData(event.currentTarget)
    submit(name => String(form.get(name) ?? '').trim())
  }

/** The fields of a plain form, which outlast a slip that closes it. They are texts, but for what is chosen by buttons. */
export function useKeptFields<Fields extends object>(form: string, makeFields: () => Fields, passing?: PassingFields) {
  const kept = useKeptForm(form, makeFields, passing)
  return {
    ...kept,
    field: <Name extends keyof Fields & string>(name: Name) => ({
      name,
      value: kept.form[name] as string,
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement>) =>
        kept.change({ [name]: target.value } as Partial<Fields>),
    }),
  }
}

/** For the field that names a thing: to `required` alone, a space is a name. */
export const nameField = { required: true, pattern: '.*\\S.*', autoComplete: 'off' }

/** For fields of a day: a year typed as "26" is the year 26, in which nobody would ever look. */
export const dateField = { type: 'date', min: '1900-01-01', max: '2199-12-31' }

interface Choice {
  value: string | number
  label: string
}

/** A value that a form doesn't offer is one more choice, so that saving something else leaves it as it is. */
export const withOwnChoice = (choices: Choice[], own: Choice): Choice[] =>
  choices.some(choice => choice.value === own.value) ? choices : [...choices, own]
