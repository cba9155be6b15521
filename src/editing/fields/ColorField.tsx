/*
 * Chooses the colour of the new task from swatches. In a sheet they lie open in the form,
 * elsewhere in a menu behind a button that shows the present colour. Both ways share `choose`, so
 * they write the draft alike.
 */
import { useAppContext } from '../../core'
import { defaultTaskColor } from '../../lib/taskColors'
import { ColorSwatches } from '../../ui/ColorSwatches'
import { useNewTask } from '../newTaskContext'
import type { FieldProps } from './FieldButton'
import { FieldMenu } from './FieldMenu'

export function ColorField(props: FieldProps) {
  const { setNewTask } = useAppContext()
  // The colour is a class name, put as it is into the className of the button's swatch. An empty
  // one falls back to the default too.
  const color = useNewTask().color || defaultTaskColor
  const choose = (name: string) => {
    setNewTask(task => ({ ...task, color: name }))
    // Closes the menu after a choice; in the sheet there is no menu to close.
    props.setOpen(false)
  }
  if (props.isInSheet) {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
      <div role="group" aria-label={props.field.label}>
        <span className="text-sm text-soft">{props.field.label}</span>
        <ColorSwatches
          color={color}
          onChoose={choose}
          className="grid grid-cols-[repeat(auto-fit,2.25rem)] justify-between"
        />
      </div>
    )
  }
  return (
    <FieldMenu {...props} shown={<span className={`h-5 w-full rounded-sm ${color}`} />} menuClassName="p-1">
      <ColorSwatches color={color} onChoose={choose} className="grid grid-cols-[repeat(3,auto)]" />
    </FieldMenu>
  )
}
