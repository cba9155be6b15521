import { isTextTarget } from '../lib/textTarget'
import { movedPlace } from './useFieldText'

// Another window or device may take a task away while somebody types into its notes. What he types then is meant for them, and
// neither for another field nor for the page, on which single keys are commands.

/** So long nothing is pressed by someone who has noticed. */
const pauseMs = 1000

/** To be spread on the element that holds the notes and subtasks of a task. */
export const fieldsOf = (id: string | number) => ({ 'data-fields-of': String(id) })

type Field = HTMLInputElement | HTMLTextAreaElement

interface TypedField {
  element: Field
  owner: string
  name: string | null
  /** Behind the place at which was typed. */
  rest: number
}

const isModifier = ({ key }: KeyboardEvent) => ['Shift', 'Alt', 'AltGraph', 'CapsLock'].includes(key)
const isTyping = ({ key, ctrlKey, metaKey }: KeyboardEvent) =>
  !(ctrlKey || metaKey) &&
  (key.length === 1 || ['Backspace', 'Delete', 'Dead', 'Process', 'Unidentified'].includes(key))

function typedField({ target }: KeyboardEvent): TypedField | null {
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return null
  const owner = target.closest<HTMLElement>('[data-fields-of]')?.dataset.fieldsOf
  const rest = target.value.length - (target.selectionEnd ?? 0)
  return owner ? { element: target, owner, name: target.ariaLabel, rest } : null
}

/** The same field of the same task, which may stand elsewhere by now: also twice, in the form and beneath it. */
function heirOf({ owner, name }: TypedField) {
  const fields = document.querySelectorAll<Field>(`[data-fields-of="${CSS.escape(owner)}"] :is(input, textarea)`)
  const heirs = [...fields].filter(field => name !== null && field.ariaLabel === name && field.checkVisibility())
  return heirs.find(field => field === document.activeElement) ?? heirs[0]
}

let typed: TypedField | null = null

/** For a field that is drawn anew, as in another layout: whether somebody has just typed into the same one and goes on here. */
export const isTypedInto = (id: string | number, name: string) => typed?.owner === String(id) && typed.name === name

/** To be called once, for the whole page, before anybody else listens to keys. */
export function watchLostFields(): void {
  /** When it was lost, or a key was pressed after that. */
  let last = 0
  const observer = new MutationObserver(() => {
    if (typed?.element.isConnected) return
    last = Date.now()
    observer.disconnect()
  })
  function watch(field: TypedField | null) {
    if (field && field.element !== typed?.element) observer.observe(document.body, { childList: true, subtree: true })
    if (!field) observer.disconnect()
    typed = field
  }

  function follow(event: KeyboardEvent) {
    if (isModifier(event)) return
    const heir = typed && !typed.element.isConnected ? heirOf(typed) : undefined
    const isOver = Date.now() - last > pauseMs && (!heir || document.activeElement !== heir)
    if (!typed || typed.element.isConnected || isOver) {
      watch(isTyping(event) ? typedField(event) : null)
      return
    }
    last = Date.now()
    if (heir) {
      const { value } = typed.element
      const place = movedPlace(value, heir.value, Math.max(0, value.length - typed.rest))
      heir.focus()
      heir.setSelectionRange(place, place)
      watch({ ...typed, element: heir })
      return
    }
    event.preventDefault()
    event.stopImmediatePropagation()
    if (isTextTarget(document.activeElement)) (document.activeElement as HTMLElement).blur()
  }
  window.addEventListener('keydown', follow, true)
  for (const type of ['pointerdown', 'click']) window.addEventListener(type, () => watch(null), true)
}
