/*
 * Shows a palette as round buttons and reports the one pressed. A colour is a class string here:
 * ColorSwatches compares it with each entry's class and passes the same kind of string to
 * onChoose, so the caller holds the choice. Swatch draws a single button, keeps no state, and can
 * also be used alone with a CSS colour.
 */
import { Check } from 'lucide-react'
import { calendarColorPalette, frameColorPalette, taskColorPalette } from '../lib/taskColors'
import { useTranslation } from './useTranslation'

/**
 * `mark` colours the tick, which is drawn in the text colour and has to stand out from the ground.
 */
const palettes = {
  /** Projects, goals and areas have these colours, too. */
  task: { colors: taskColorPalette, mark: 'text-white' },
  calendar: { colors: calendarColorPalette, mark: 'text-white' },
  frame: { colors: frameColorPalette, mark: 'text-black' },
}

interface ColorSwatchesProps {
  of?: keyof typeof palettes
  /**
   * The class of a palette entry, compared letter by letter. A value that the palette lacks marks
   * no swatch.
   */
  color: string
  onChoose(color: string): void
  className: string
}

/** The colours that a record can have. */
export function ColorSwatches({ of = 'task', color, onChoose, className }: ColorSwatchesProps) {
  const { t } = useTranslation()
  const { colors, mark } = palettes[of]
  return (
    <div className={className}>
      {colors.map(({ name, class: ground }) => (
        <Swatch
          key={name}
          label={t(name)}
          isChosen={ground === color}
          onChoose={() => onChoose(ground)}
          className={`${mark} ${ground}`}
        />
      ))}
    </div>
  )
}

interface SwatchProps {
  label: string
  isChosen: boolean
  onChoose(): void
  /** With the colour itself, here or as `color`. */
  className: string
  /**
   * A CSS colour, set inline. Left out, the background comes from className.
   */
  color?: string
}

export const Swatch = ({ label, isChosen, onChoose, className, color }: SwatchProps) => (
  <button
    type="button"
    title={label}
    aria-label={label}
    aria-pressed={isChosen}
    onClick={onChoose}
    className="group grid h-touch w-9 place-items-center rounded-md desk:w-touch"
  >
    <span
      style={{ backgroundColor: color }}
      className={`forced-color-adjust-none grid size-7 place-items-center rounded-full transition-transform group-hover:scale-110 group-aria-pressed:scale-110 group-aria-pressed:ring-2 group-aria-pressed:ring-ink group-aria-pressed:ring-offset-2 group-aria-pressed:ring-offset-surface ${className}`}
    >
      {isChosen && <Check size={16} />}
    </span>
  </button>
)
