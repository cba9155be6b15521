/*
 * Edits a habit or makes a new one, in a form that works on a kept copy instead of on the habit
 * itself. Each field calls change with its own part, and submitting hands the whole form and the
 * changed fields to useHabitEdits. The pickers for days, icon and colour hold no state: they get
 * the current value and report the next one.
 */
import { translateOr, useBusyWhile, useKeptForm } from '../../core'
import { weekdayName } from '../../lib/dateLabels'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { Swatch } from '../../ui/ColorSwatches'
import { useEscape } from '../../ui/escapeStack'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { TextField } from '../../ui/TextField'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { habitIconMap } from './habitIcons'
import { everyDay, type HabitFields } from './habits'
import { habitColorPalette } from './ringLook'
import { useHabitEdits } from './useHabitEdits'

/**
 * Has no id, which is what makes the form add instead of save. Its weekdays are the shared
 * everyDay array, so nothing may change them in place.
 */
export const emptyHabit: HabitFields = {
  name: '',
  icon: 'Droplets',
  color: 'blue',
  type: 'doMore',
  target: 8,
  unit: '',
  scheduledDays: everyDay,
}

interface HabitFormProps {
  /** As it was when the form opened. Without an id it is a new one. */
  habit: HabitFields
  onClose(): void
}

export function HabitForm({ habit, onClose }: HabitFormProps) {
  const { t } = useTranslation()
  const edits = useHabitEdits()
  // The key keeps the typed text of each habit apart, while all new habits share habit:new.
  const { form: typed, changes, isLeftOver, change, drop, end } = useKeptForm(`habit:${habit.id ?? 'new'}`, () => habit)
  // A habit stored without weekdays shows each day as pressed. The source healthConnect hides the
  // choice of days.
  const { name, type, target, unit, scheduledDays = everyDay, source } = typed
  // An untouched form does not count as busy; one changed field is enough to make it so.
  useBusyWhile(Object.keys(changes).length > 0)
  useEscape(true, onClose)
  const isDoMore = type === 'doMore'
  // Ends the kept form before the parent is told to close. Escape goes straight to onClose and
  // does not end it.
  const close = () => {
    end()
    onClose()
  }
  // The target field is uncontrolled and reads target only when it mounts, so its key changes with
  // isLeftOver to mount it anew. "12." parses to 12 and an empty field to 0, which shows as empty
  // and disables the submit button, as does a name of blanks only.
  return (
    <form
      className="grid grid-cols-1 gap-5"
      onSubmit={event => {
        event.preventDefault()
        // For a new habit the id is undefined, and the full form carries the defaults that were
        // not touched.
        edits.save(habit.id, typed, changes)
        close()
      }}
    >
      {isLeftOver && <LeftOverNotice onDrop={drop} />}
      <TextField
        label={t('habit.habitName')}
        placeholder={t('habit.habitNamePlaceholder')}
        autoFocus
        value={name}
        onChange={event => change({ name: event.target.value })}
      />
      <div className="grid gap-1">
        <p className="text-sm text-soft">{t('habit.habitType')}</p>
        <ChoiceBar
          label={t('habit.habitType')}
          look="segments"
          choices={[
            { value: 'doMore' as const, label: t('habit.habitDoMore') },
            { value: 'limit' as const, label: t('habit.habitLimit') },
          ]}
          value={type}
          onChange={next => change({ type: next })}
        />
        <p className="text-sm text-soft">{t(isDoMore ? 'habit.habitDoMoreHint' : 'habit.habitLimitHint')}</p>
      </div>
      <div className="grid grid-cols-2 gap-3">
        <TextField
          key={String(isLeftOver)}
          label={t(isDoMore ? 'habit.habitDailyGoal' : 'habit.habitDailyLimit')}
          type="number"
          inputMode="numeric"
          min={1}
          // Half a number, such as "12.", must stay as it is typed.
          defaultValue={target || ''}
          onChange={event => change({ target: Number.parseInt(event.target.value, 10) || 0 })}
        />
        <TextField
          label={t('habit.habitUnit')}
          placeholder={t('habit.habitUnitPlaceholder')}
          value={unit ?? ''}
          onChange={event => change({ unit: event.target.value })}
        />
      </div>
      {source !== 'healthConnect' && (
        <ActiveDays days={scheduledDays} onChange={days => change({ scheduledDays: days })} />
      )}
      <IconChoice icon={typed.icon} onChange={icon => change({ icon })} />
      <ColorChoice color={typed.color} onChange={color => change({ color })} />
      <div className="flex justify-end gap-3">
        <Button onClick={close}>{t('common.cancel')}</Button>
        <Button type="submit" look="primary" disabled={!name.trim() || target < 1}>
          {t(habit.id ? 'common.save' : 'habit.addHabit')}
        </Button>
      </div>
    </form>
  )
}

/**
 * The look follows aria-pressed, so what is seen and what a screen reader tells come from one
 * attribute.
 */
const pressed = 'hover:bg-well aria-pressed:bg-accent aria-pressed:text-on-accent'

function ActiveDays({ days, onChange }: { days: number[]; onChange(days: number[]): void }) {
  const { t } = useTranslation()
  const language = useLanguage()
  function toggle(day: number) {
    // sort works in place, hence the new array. It compares as text, which is right for the single
    // digits 0 to 6: adding 2 to 1 and 3 gives 1, 2, 3.
    if (!days.includes(day)) onChange([...days, day].sort())
    // The last one stays.
    else if (days.length > 1) onChange(days.filter(other => other !== day))
  }
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1 text-sm text-soft">{t('habit.habitActiveDays')}</legend>
      <div className="grid grid-cols-7 gap-1">
        {everyDay.map(day => {
          // The button shows the narrow name, which two days can share, such as T for Tuesday and
          // Thursday in English, so the long one serves as label.
          const label = weekdayName(day, 'long', language)
          return (
            <button
              key={day}
              type="button"
              title={label}
              aria-label={label}
              aria-pressed={days.includes(day)}
              onClick={() => toggle(day)}
              className={`min-h-touch rounded-md border font-medium transition-colors ${pressed}`}
            >
              {weekdayName(day, 'narrow', language)}
            </button>
          )
        })}
      </div>
    </fieldset>
  )
}

/**
 * Reports the key in habitIconMap, not the component, because the habit stores its icon by name.
 * Entries without a component get no button.
 */
function IconChoice({ icon, onChange }: { icon: string; onChange(icon: string): void }) {
  const { t } = useTranslation()
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1 text-sm text-soft">{t('habit.habitIcon')}</legend>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(2.75rem,1fr))] gap-1">
        {Object.entries(habitIconMap).map(([name, Icon]) => {
          const label = t('habit.selectIcon', { icon: name })
          return (
            Icon && (
              <button
                key={name}
                type="button"
                title={label}
                aria-label={label}
                aria-pressed={name === icon}
                onClick={() => onChange(name)}
                className={`grid min-h-touch place-items-center rounded-md text-soft transition-colors ${pressed}`}
              >
                <Icon size={20} />
              </button>
            )
          )
        })}
      </div>
    </fieldset>
  )
}

/**
 * Reports the palette's key; the ground value only paints the swatch.
 */
function ColorChoice({ color, onChange }: { color: string; onChange(color: string): void }) {
  const { t } = useTranslation()
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1 text-sm text-soft">{t('habit.habitColor')}</legend>
      <div className="flex flex-wrap">
        {Object.entries(habitColorPalette).map(([name, ground]) => (
          <Swatch
            key={name}
            label={t('habit.selectColor', { color: translateOr(`colors.${name}`, name).toLowerCase() })}
            isChosen={name === color}
            onChoose={() => onChange(name)}
            className="text-white"
            color={ground}
          />
        ))}
      </div>
    </fieldset>
  )
}
