import type { ParseKeys } from 'i18next'
import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { defaultTaskColor, taskColorPalette } from '../../lib/taskColors'
import { useNewTask } from '../newTaskContext'
import type { FieldProps } from './FieldButton'
import { FieldMenu } from './FieldMenu'

export function ColorField(props: FieldProps) {
  const { setNewTask } = useAppContext()
  const color = useNewTask().color || defaultTaskColor
  const choose = (name: string) => {
    setNewTask(task => ({ ...task, color: name }))
    props.setOpen(false)
  }
  if (props.isInSheet) {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
      <div role="group" aria-label={props.field.label}>
        <span className="text-sm text-soft">{props.field.label}</span>
        <Swatches color={color} onChoose={choose} className="flex justify-between" />
      </div>
    )
  }
  return (
    <FieldMenu {...props} shown={<span className={`h-5 w-full rounded-sm ${color}`} />} menuClassName="p-1">
      <Swatches color={color} onChoose={choose} className="grid grid-cols-[repeat(3,auto)]" />
    </FieldMenu>
  )
}

interface SwatchesProps {
  color: string
  onChoose(color: string): void
  className: string
}

function Swatches({ color, onChoose, className }: SwatchesProps) {
  const { t } = useTranslation()
  return (
    <div className={className}>
      {taskColorPalette.map(({ name, class: ground }) => {
        const label = t(`colors.${name.toLowerCase()}` as ParseKeys)
        return (
          <button
            key={name}
            type="button"
            title={label}
            aria-label={label}
            aria-pressed={ground === color}
            onClick={() => onChoose(ground)}
            className="group grid h-touch w-9 place-items-center rounded-md desk:w-touch"
          >
            <span
              className={`grid size-7 place-items-center rounded-full text-white transition-transform group-hover:scale-110 group-aria-pressed:scale-110 group-aria-pressed:ring-2 group-aria-pressed:ring-ink group-aria-pressed:ring-offset-2 group-aria-pressed:ring-offset-surface ${ground}`}
            >
              {ground === color && <Check size={16} />}
            </span>
          </button>
        )
      })}
    </div>
  )
}
