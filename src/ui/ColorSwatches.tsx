import type { ParseKeys } from 'i18next'
import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { taskColorPalette } from '../lib/taskColors'

interface ColorSwatchesProps {
  color: string
  onChoose(color: string): void
  className: string
}

/** The colours of tasks, projects, goals and areas. */
export function ColorSwatches({ color, onChoose, className }: ColorSwatchesProps) {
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
              className={`forced-color-adjust-none grid size-7 place-items-center rounded-full text-white transition-transform group-hover:scale-110 group-aria-pressed:scale-110 group-aria-pressed:ring-2 group-aria-pressed:ring-ink group-aria-pressed:ring-offset-2 group-aria-pressed:ring-offset-surface ${ground}`}
            >
              {ground === color && <Check size={16} />}
            </span>
          </button>
        )
      })}
    </div>
  )
}
