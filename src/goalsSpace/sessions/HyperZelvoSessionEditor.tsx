/*
 * Edits the session block of a project: on or off, look, schedule, time and template tasks. The
 * stored block comes in as value and is turned into plain fields for the controls. Each control
 * calls change with a patch, which is laid over the fields, made into a block by sessionBlock and
 * given to onChange. The fields are not set directly: they follow when the new block comes back as
 * value, so a parent that does not return it leaves the controls as they were.
 */
import { CalendarDays, Clock, Minus, Plus, Zap } from 'lucide-react'
import { type CSSProperties, type ReactNode, useState } from 'react'
import { useAppContext } from '../../core'
import { DatePickerModal, TimePickerDialog } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { formatDateForLocale, withoutStop } from '../../lib/localeText'
import { type HyperZelvoSessionConfig, hyperZelvoIcon } from '../../routines'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { Swatch } from '../../ui/ColorSwatches'
import { IconButton } from '../../ui/IconButton'
import { Switch } from '../../ui/Switch'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { changedDuration, laterFields, type SessionFields, sessionBlock, sessionFields } from './sessionBlock'
import { hyperZelvoColors, hyperZelvoIconGroups } from './sessionLooks'
import { TemplateTasks } from './TemplateTasks'

interface HyperZelvoSessionEditorProps {
  projectId: string
  /** The project's present block. */
  value: HyperZelvoSessionConfig | null
  onChange(block: HyperZelvoSessionConfig | null): void
  /** In two columns. */
  wide?: boolean
}

/**
 * These names are what the chosen days are stored as, so they are not translated. Their order
 * matters too: index + 1 gives the number for weekdayName, from 1 for Monday to 7 for Sunday.
 */
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']

/**
 * A fieldset does not shrink below its content by default; min-w-0 lets it do so within the grid
 * columns.
 */
const Field = ({ label, className = '', children }: { label: string; className?: string; children: ReactNode }) => (
  <fieldset className={`min-w-0 ${className}`}>
    <legend className="mb-1 text-sm text-soft">{label}</legend>
    {children}
  </fieldset>
)

/** When a project's focus sessions take place, and how they look. Each change is stored at once, over what stands. */
export function HyperZelvoSessionEditor({ projectId, value, onChange, wide }: HyperZelvoSessionEditorProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  // The block is kept beside the fields made from it, so that a later render can tell whether
  // another block has come in.
  const [shown, setShown] = useState(() => ({ block: value, fields: sessionFields(value, new Date()) }))
  // Set while rendering, so React starts over with the new fields before the children render with
  // old ones. It ends there, as the block then equals value. The comparison is by identity: an
  // equal but new object counts as a change. laterFields also gets the old fields, so they can
  // play a part in the new ones.
  if (value !== shown.block) setShown({ block: value, fields: laterFields(shown.fields, value, new Date()) })
  const { fields } = shown
  const { isOn, color, isRecurring, days } = fields

  // The days as they were when the editor was mounted. There is no setter on purpose of use below:
  // each change passes these same days to sessionBlock, however often the chosen ones have changed
  // since.
  const [plannedDays] = useState(days)
  // Several fields may be patched at once; those not named keep their present values. The clock is
  // read anew for each change, since the editor can stay open for long.
  const change = (patch: Partial<SessionFields>) =>
    onChange(sessionBlock({ ...fields, ...patch }, value, new Date(), plannedDays))
  // The session's colour is handed down as a CSS variable, which the pressed day and icon buttons
  // use. While the switch is off, the other controls are not rendered. A day that is switched on
  // goes to the end of the list, so the days passed on need not be in the order of the week.
  return (
    <div className="grid grid-cols-1 gap-5" style={{ '--session': color } as CSSProperties}>
      <div data-hyperzelvo-switch className="rounded-md border px-3 font-medium hover:bg-well">
        <Switch
          label="hyperZELVO"
          icon={<Zap size={18} className={isOn ? 'fill-current text-gold' : 'text-soft'} />}
          checked={isOn}
          onChange={isOn => change({ isOn })}
        />
      </div>
      {isOn && (
        <div className={`grid grid-cols-1 items-start gap-5 ${wide ? 'sm:grid-cols-2' : ''}`}>
          <IconField fields={fields} change={change} />
          <div className="grid grid-cols-1 gap-5">
            <ColorField fields={fields} change={change} />
            <Field label={t('goals.hzSchedule')}>
              <ChoiceBar
                look="segments"
                label={t('goals.hzSchedule')}
                choices={[
                  { value: 'recurring', label: t('goals.hzRecurring') },
                  { value: 'once', label: t('goals.hzOneOff') },
                ]}
                value={isRecurring ? 'recurring' : 'once'}
                onChange={choice => change({ isRecurring: choice === 'recurring' })}
              />
            </Field>
            {isRecurring && (
              <Field label={t('common.days')}>
                <div className="grid grid-cols-7 gap-1">
                  {weekdays.map((day, index) => (
                    <button
                      key={day}
                      type="button"
                      aria-pressed={days.includes(day)}
                      onClick={() =>
                        change({ days: days.includes(day) ? days.filter(other => other !== day) : [...days, day] })
                      }
                      className="min-h-touch rounded-md bg-well text-sm capitalize aria-pressed:bg-(--session) aria-pressed:font-medium aria-pressed:text-white"
                    >
                      {withoutStop(weekdayName(index + 1, 'short', language)).slice(0, 3)}
                    </button>
                  ))}
                </div>
              </Field>
            )}
            <TimeFields fields={fields} change={change} />
            {isRecurring && (
              <TemplateTasks
                projectId={projectId}
                tasks={fields.templateTasks}
                onChange={templateTasks => change({ templateTasks })}
              />
            )}
          </div>
        </div>
      )}
    </div>
  )
}

interface FieldsProps {
  fields: SessionFields
  /**
   * Takes only the fields that change, and stores at once: there is no later step to confirm.
   */
  change(patch: Partial<SessionFields>): void
}

function IconField({ fields, change }: FieldsProps) {
  const { t } = useTranslation()
  return (
    <Field label={t('common.icon')}>
      <div className="grid gap-2">
        {hyperZelvoIconGroups.map(({ name, icons }) => (
          <div key={name}>
            <p className="text-xs text-soft">{t(`goals.hzIconGroups.${name}`)}</p>
            <div className="grid grid-cols-[repeat(auto-fill,minmax(2.25rem,1fr))] gap-1">
              {icons.map(icon => {
                // The groups hold names of icons, and the component is looked up here. The capital
                // letter is needed, as JSX takes a lower-case name for an HTML tag.
                const Icon = hyperZelvoIcon(icon)
                return (
                  <button
                    key={icon}
                    type="button"
                    title={icon}
                    aria-label={icon}
                    aria-pressed={icon === fields.icon}
                    onClick={() => change({ icon })}
                    className="grid h-10 place-items-center rounded-md text-soft hover:bg-well hover:text-ink aria-pressed:bg-(--session)/12.5 aria-pressed:text-(--session) aria-pressed:ring-2 aria-pressed:ring-(--session) dark:aria-pressed:text-ink"
                  >
                    <Icon size={18} />
                  </button>
                )
              })}
            </div>
          </div>
        ))}
      </div>
    </Field>
  )
}

/**
 * A swatch counts as chosen only if its hex text equals the stored colour exactly, so a colour
 * outside this palette leaves none marked.
 */
function ColorField({ fields, change }: FieldsProps) {
  const { t } = useTranslation()
  return (
    <Field label={t('common.color')}>
      <div className="flex flex-wrap desk:grid desk:grid-cols-[repeat(4,auto)] desk:justify-start">
        {hyperZelvoColors.map(({ name, hex }) => (
          <Swatch
            key={hex}
            label={t(`frames.colors.${name}`)}
            isChosen={hex === fields.color}
            onChoose={() => change({ color: hex })}
            className="text-white"
            color={hex}
          />
        ))}
      </div>
    </Field>
  )
}

/** The date of a session that happens once, when it starts and how long it takes. */
function TimeFields({ fields, change }: FieldsProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, isTablet, use24HourClock } = useAppContext()
  const { isRecurring, date, start, duration } = fields
  // One state for both dialogs, so they can never be open together.
  const [picker, setPicker] = useState<'date' | 'time' | null>(null)
  const closePicker = () => setPicker(null)
  // Going back closes an open picker by the same function as the dialog's own closing.
  useHistoryBackClose({ open: picker !== null, key: 'sessionPicker', onClose: closePicker, coveredBy: '' })
  // Noon keeps the formatted day the same as the stored date, away from the changes of day at
  // midnight.
  const dateText = formatDateForLocale(dayAtNoon(date), { month: 'short', day: 'numeric', year: 'numeric' }, language)
  // The date is offered only for a session that happens once, while start and duration apply to
  // both kinds. The buttons for the duration pass a direction of -1 or 1, not minutes;
  // changedDuration decides the new length.
  return (
    <>
      {!isRecurring && (
        <Field label={t('common.date')}>
          <Button className="w-full justify-start" onClick={() => setPicker('date')}>
            <CalendarDays size={16} className="text-soft" />
            {dateText}
          </Button>
        </Field>
      )}
      <div className="grid grid-cols-2 gap-3">
        <Field label={t('common.startTime')}>
          <Button className="w-full justify-start" onClick={() => setPicker('time')}>
            <Clock size={16} className="text-soft" />
            {formatTime(start)}
          </Button>
        </Field>
        <Field label={t('common.duration')}>
          <div className="flex items-center justify-between rounded-md border">
            <IconButton label="−" onClick={() => change({ duration: changedDuration(duration, -1) })}>
              <Minus size={16} />
            </IconButton>
            <output>{t('common.durationMinutes', { minutes: duration })}</output>
            <IconButton label="+" onClick={() => change({ duration: changedDuration(duration, 1) })}>
              <Plus size={16} />
            </IconButton>
          </div>
        </Field>
      </div>
      {picker === 'date' && (
        <DatePickerModal value={date} onChange={picked => change({ date: picked })} onClose={closePicker} />
      )}
      {picker === 'time' && (
        <TimePickerDialog
          value={start}
          onChange={picked => change({ start: picked })}
          onClose={closePicker}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </>
  )
}
