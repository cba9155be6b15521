/*
 * Edits a habit or creates one, depending on whether the dialog was opened with a habit. The
 * fields live in a kept form whose values are texts, apart from the weekdays, which are a list of
 * numbers. On saving, the texts are turned back into a habit's values and handed on twice: as a
 * complete set of fields, and as the changes against the values the form was opened with.
 * Archiving skips the fields and needs only the id.
 */
import { useState } from 'react'
import { changedFields } from '../../lib/changedFields'
import { Button } from '../../ui/Button'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { shellWeekdays } from '../calmRecords'
import { nameField, useKeptFields, withOwnChoice, withTexts } from '../controls/forms'
import { UnsavedNotice } from '../controls/UnsavedNotice'
import { CalmModal } from '../frame/CalmModal'
import type { DialogProps } from '../screen'
import { useCalmHabits } from './useCalmHabits'

/**
 * The values are stored as the habit's icon and looked up by name when it is drawn; a name that
 * the icon map lacks appears as a sprout.
 */
const icons = [
  { value: 'Dumbbell', label: '运动' },
  { value: 'BookOpen', label: '阅读' },
  { value: 'Moon', label: '早睡' },
  { value: 'Droplets', label: '饮水' },
  { value: 'Heart', label: '照顾自己' },
  { value: 'Target', label: '其他' },
]
const timesChoice = (times: number) => ({ value: times, label: `${times} 次` })
/**
 * Not every number is here. A habit with a target of 7 gets its own choice in the form, made from
 * the opened value, so that it can be shown and kept.
 */
const targets = [1, 2, 3, 4, 5, 6, 8, 10].map(timesChoice)

export function ShellHabitForm({ habit }: DialogProps<'habit'>) {
  const { saveCalmHabit, archiveCalmHabit } = useCalmHabits()
  // Taken once, when the form opens, so a habit that changes meanwhile doesn't shift what the
  // changes are measured against. The target stays a number here, as in the typed values, while
  // the form field holds it as text. A new habit starts with Monday to Friday.
  const [opened] = useState(() => ({
    name: habit?.name ?? '',
    icon: habit?.icon ?? 'Target',
    target: habit?.target ?? 1,
    scheduledDays: habit?.scheduledDays ?? [1, 2, 3, 4, 5],
  }))
  // A name of its own: the classic layout's form has other fields, and a number for the target.
  const { form, field, change, isLeftOver, drop, end } = useKeptFields(`calmHabit:${habit?.id ?? 'new'}`, () => ({
    ...opened,
    target: String(opened.target),
  }))
  const days = form.scheduledDays

  const save = withTexts(textOf => {
    // The button is disabled in this case as well; here the rule holds for the submit itself.
    if (days.length === 0) return
    end()
    const typed = {
      name: textOf('name'),
      icon: textOf('icon'),
      target: Number(textOf('target')),
      scheduledDays: days,
    }
    // Later spreads win: the defaults serve a new habit, an existing one keeps its own type, color
    // and unit, and what was typed overrides both. A blue habit whose target goes from 1 to 3
    // stays blue and gets 3.
    const fields = { type: 'doMore', color: 'green', unit: '次', ...habit, ...typed } as const
    saveCalmHabit(habit?.id, fields, changedFields(opened, typed))
  })

  return (
    <CalmModal title={habit ? '编辑习惯' : '添加习惯'}>
      <form onSubmit={save} className="grid grid-cols-1 gap-4">
        {isLeftOver && <UnsavedNotice onDrop={drop} />}
        <TextField {...field('name')} label="习惯名称" {...nameField} maxLength={60} placeholder="例如：阅读 15 分钟" />
        <div className="grid field-columns gap-3">
          <SelectField
            {...field('icon')}
            label="图标"
            choices={withOwnChoice(icons, { value: opened.icon, label: '现在的图标' })}
          />
          <SelectField
            {...field('target')}
            label="每天几次"
            choices={withOwnChoice(targets, timesChoice(opened.target))}
          />
        </div>
        <WeekdayChoice days={days} onChange={scheduledDays => change({ scheduledDays })} />
        <Button type="submit" look="primary" className="mt-2" disabled={days.length === 0}>
          保存习惯
        </Button>
        {habit && (
          // What was typed is offered again if the habit comes back.
          <Button look="danger" onClick={() => archiveCalmHabit(habit.id)}>
            归档这个习惯（保留历史）
          </Button>
        )}
      </form>
    </CalmModal>
  )
}

interface WeekdayChoiceProps {
  /** From 0, Sunday, in the order in which they were chosen. */
  days: number[]
  /**
   * Receives the whole new list, not the day that was pressed.
   */
  onChange(days: number[]): void
}

/**
 * Keeps no state of its own. A press removes a chosen day or appends a new one: from [1, 3],
 * pressing 3 gives [1] and pressing 0 gives [1, 3, 0]. An empty list is allowed here and brings up
 * the notice; the form is what refuses to save it.
 */
const WeekdayChoice = ({ days, onChange }: WeekdayChoiceProps) => (
  <fieldset className="min-w-0">
    <legend className="mb-1 text-sm text-soft">哪几天打卡</legend>
    <div className="grid grid-cols-7 gap-0.5 sm:gap-1.5">
      {shellWeekdays.map(({ day, label }) => (
        <button
          key={day}
          type="button"
          aria-pressed={days.includes(day)}
          onClick={() => onChange(days.includes(day) ? days.filter(other => other !== day) : [...days, day])}
          className="min-h-touch rounded-md border text-soft transition-colors hover:bg-well aria-pressed:border-accent aria-pressed:bg-accent-well aria-pressed:font-medium aria-pressed:text-accent"
        >
          {label}
        </button>
      ))}
    </div>
    {days.length === 0 && (
      <p role="status" className="mt-1 text-sm text-red">
        至少选一天。
      </p>
    )}
  </fieldset>
)
