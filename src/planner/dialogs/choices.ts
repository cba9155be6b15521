interface Choice {
  value: string | number
  label: string
}

/** A value that a form doesn't offer is one more choice, so that saving something else leaves it as it is. */
export const withOwnChoice = (choices: Choice[], own: Choice): Choice[] =>
  choices.some(choice => choice.value === own.value) ? choices : [...choices, own]
