/*
 * Chooses how the new task repeats, in a menu with ready rules on top and weekdays below. Both
 * parts work on the recurrence in the draft, so a press in one shows in the other. A ready rule
 * closes the menu at once; weekdays and the interval leave it open, as several presses may belong
 * together.
 */
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { recurrenceChoices } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useNewTask } from '../newTaskContext'
import { pressedWeekdays, sameRule, toggleWeekday, withInterval, withPreset } from '../recurrenceRules'
import type { FieldProps } from './FieldButton'
import { FieldMenu, MenuRow } from './FieldMenu'

export function RecurrenceField(props: FieldProps) {
  const isSet = Boolean(useNewTask().recurrence)
  // The highlight also steers the focus, since FieldMenu goes to the first pressed button. In the
  // sheet no ready rule is ever pressed, so the focus goes to a pressed button below them, or else
  // to the first row.
  return (
    <FieldMenu
      {...props}
      className={isSet ? 'py-2! text-accent ring-1 ring-accent each:line-clamp-7' : ''}
      menuClassName={`right-0 flex max-h-80 flex-col short:block short:max-h-40 short:overflow-y-auto ${props.isInSheet ? 'w-full' : 'w-76'}`}
    >
      <RecurrencePicker highlightSelected={!props.isInSheet} onChoose={() => props.setOpen(false)} />
    </FieldMenu>
  )
}

interface RecurrencePickerProps {
  /** Whether the present rule stands out. */
  highlightSelected: boolean
  /** One of the rules was chosen, or enough weekdays: these leave the menu open. */
  onChoose(): void
}

/** The usual rules for the task's date, and below them its weekdays. */
function RecurrencePicker({ highlightSelected, onChoose }: RecurrencePickerProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setNewTask, selectedDate } = useAppContext()
  const { date: ownDate, recurrence: rule } = useNewTask()
  // A task without a day borrows the selected one, so that there is a date to build the rules
  // from. It is not written into the draft as the task's date.
  const date = ownDate || toDateKey(selectedDate)
  // The labels are the keys of the rows, so the choices for one date need labels that differ.
  return (
    <>
      <div className="min-h-0 overflow-y-auto overscroll-contain p-1">
        {recurrenceChoices(date, t, language).map(({ label, value }) => (
          <MenuRow
            key={label}
            isChosen={highlightSelected && sameRule(value, rule)}
            onClick={() => {
              // The rule in the draft goes in along with the preset, and withPreset makes the next
              // rule from both.
              setNewTask(task => ({ ...task, recurrence: withPreset(value, task.recurrence) }))
              onChoose()
            }}
          >
            {label}
          </MenuRow>
        ))}
      </div>
      <Weekdays date={date} onDone={onChoose} />
    </>
  )
}

function Weekdays({ date, onDone }: { date: string; onDone(): void }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setNewTask, weekStartDay } = useAppContext()
  const rule = useNewTask().recurrence
  // The date goes in with the rule, as it does on each press of a weekday, so both judge the rule
  // by the same day.
  const pressed = pressedWeekdays(rule, date)
  // Keyed by rule type. Another interval would need an entry here, a place in the test below and
  // one in the list of buttons.
  const intervals = { weekly: t('task.everyWeek'), biweekly: t('task.every2Weeks') } as const
  // Only these two types have an interval to choose. With another rule or none, the interval
  // buttons are inert and the button for being done is not there.
  const isWeekly = rule?.type === 'weekly' || rule?.type === 'biweekly'

  // The weekdays start with the user's first day of the week: with `weekStartDay` 1 the order is
  // 1, 2, 3, 4, 5, 6, 0. Only the order turns; the number that is compared and toggled stays that
  // of the day itself.
  return (
    <div className="shrink-0 border-t px-3 py-2">
      <div className="flex min-h-5 items-center justify-between text-sm text-soft pointer-coarse:min-h-touch">
        <p>{t('task.repeatOn')}</p>
        {/* The menu lies over the button that adds the task. */}
        {isWeekly && (
          <button
            type="button"
            onClick={onDone}
            className="-my-1.5 -mr-2 rounded-md px-2 py-1.5 font-medium text-accent hover:bg-well pointer-coarse:min-h-touch"
          >
            {t('common.done')}
          </button>
        )}
      </div>
      <div className="flex justify-between">
        {Array.from({ length: 7 }, (_, place) => (place + weekStartDay) % 7).map(day => (
          <button
            key={day}
            type="button"
            aria-label={weekdayName(day, 'long', language)}
            aria-pressed={pressed.includes(day)}
            onClick={() => setNewTask(task => ({ ...task, recurrence: toggleWeekday(task.recurrence, day, date) }))}
            className="grid size-8 place-items-center rounded-full transition-colors hover:bg-well aria-pressed:bg-accent aria-pressed:text-on-accent pointer-coarse:size-touch"
          >
            {weekdayName(day, 'narrow', language)}
          </button>
        ))}
      </div>
      {/* There from the start: the second weekday stands where it did before the first was pressed. */}
      <div inert={!isWeekly} className="mt-1 grid grid-cols-2 gap-1 inert:opacity-50">
        {(['weekly', 'biweekly'] as const).map(type => (
          <button
            key={type}
            type="button"
            aria-pressed={rule?.type === type}
            onClick={() => setNewTask(task => ({ ...task, recurrence: withInterval(rule, type, date) }))}
            className="min-h-8 rounded-md text-sm hover:bg-well aria-pressed:bg-accent-well aria-pressed:font-medium pointer-coarse:min-h-touch"
          >
            {intervals[type]}
          </button>
        ))}
      </div>
    </div>
  )
}
