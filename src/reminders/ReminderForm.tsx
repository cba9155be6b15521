/*
 * Shows the reminder settings as one form and writes each change straight into the shared
 * settings, with no draft and no save button. The sections take the settings from the feature
 * context themselves, so the form hands them only the place where it stands. A change goes from a
 * control to a setter of that context, and the new settings come back through the next render.
 * Most fields may be missing from what is stored, so the sections fill in a default or read a
 * missing value as on or off.
 */
import { type ReactNode, useId, useState, useSyncExternalStore } from 'react'
import { useAppContext, useFeatureContext } from '../core'
import { TimePickerDialog } from '../editing'
import { weekdayName } from '../lib/dateLabels'
import { isIosShell, isNativeShell, phoneBridge } from '../platform/bridges'
import { askForNotifications, notificationPermission, watchNotificationPermission } from '../platform/notifications'
import { Button } from '../ui/Button'
import { Choice, ChoiceBar, Choices } from '../ui/ChoiceBar'
import { Switch } from '../ui/Switch'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import { type ReminderSettings, reminderPresets, reminderSettingsDefaults, timedCategories } from './reminderSettings'

interface ReminderFormProps {
  /**
   * Decides the wording of the minute labels, and whether the live activity switch can appear:
   * that needs both "phone" and the iOS shell.
   */
  place: 'dialog' | 'phone'
}

/** When and how somebody is reminded. Every change counts at once. */
export function ReminderForm({ place }: ReminderFormProps) {
  const { t } = useTranslation()
  const { liveActivityEnabled, setLiveActivityEnabled } = useAppContext()
  const { reminderSettings, setReminderSettings, goalsProjectsEnabled } = useFeatureContext()
  // Hides only the channels and the task moments. The weekly review and the sessions have switches
  // of their own and stay in view while this is off. Hiding a section changes none of its stored
  // values.
  const { enabled } = reminderSettings
  return (
    <div className="grid grid-cols-1 ruled each:py-4 each:first:pt-0 each:last:pb-0">
      <div>
        <Switch
          label={t('settings.enableReminders')}
          checked={enabled}
          onChange={enabled => {
            // The page of a phone's shell has no notifications of its own.
            if (enabled) phoneBridge()?.requestNotificationPermission?.()
            // Built on the settings that are passed in, not on those of this render, so that a
            // change made in between is kept. It doesn't wait for the answer to the permission
            // question.
            setReminderSettings(settings => ({ ...settings, enabled }))
          }}
        />
        {place === 'phone' && isIosShell() && (
          <Switch
            label={t('settings.liveActivity')}
            hint={t('settings.liveActivityDesc')}
            checked={liveActivityEnabled}
            onChange={setLiveActivityEnabled}
          />
        )}
        {enabled && <Channels />}
      </div>
      {enabled && <TaskMoments place={place} />}
      <WeeklyReviewMoment />
      {goalsProjectsEnabled && <SessionMoments place={place} />}
    </div>
  )
}

/** Where a reminder shows. */
function Channels() {
  const { t } = useTranslation()
  const { reminderSettings, setReminderSettings } = useFeatureContext()
  // Follows the permission while the form is open, so an answer given to the browser changes the
  // hint without reopening. A missing value means that there are no such notifications here.
  const permission = useSyncExternalStore(watchNotificationPermission, notificationPermission)
  const status = {
    granted: t('reminders.permissionGranted'),
    denied: t('reminders.permissionDenied'),
    default: t('reminders.permissionRequest'),
  }
  // They may be on since a backup was restored, or the browser's question was closed.
  const isUnanswered = !isNativeShell() && reminderSettings.browserNotifications && permission === 'default'
  // Toasts count as on until they are stored as false. The hint of the browser switch has three
  // cases: no permission value gives "not supported"; an open question gives no hint, as the
  // paragraph below says it with a button; otherwise it is the text from the table. So "default"
  // shows its hint only while the switch is off.
  return (
    <>
      <Switch
        label={t('settings.inAppToasts')}
        checked={reminderSettings.inAppToasts !== false}
        onChange={inAppToasts => setReminderSettings(settings => ({ ...settings, inAppToasts }))}
      />
      {!isNativeShell() && (
        <Switch
          label={t('settings.browserNotifications')}
          hint={permission ? !isUnanswered && status[permission] : t('reminders.notSupported')}
          checked={reminderSettings.browserNotifications}
          onChange={browserNotifications => {
            // Asked only while the question is open: a browser that has been told yes or no
            // doesn't ask again. The switch goes on whatever the answer, which is why an
            // unanswered question has to be caught above.
            if (browserNotifications && permission === 'default') askForNotifications()
            setReminderSettings(settings => ({ ...settings, browserNotifications }))
          }}
        />
      )}
      {isUnanswered && (
        <p className="flex items-center gap-1 text-sm text-soft">
          {t('reminders.permissionOpen')}
          <Button look="text" onClick={askForNotifications}>
            {t('reminders.askPermission')}
          </Button>
        </p>
      )}
    </>
  )
}

const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-1 gap-2">
    <h2 className="font-semibold">{title}</h2>
    {children}
  </section>
)

/**
 * The label is made from the count, but the setting is stored under the flag, so the two must
 * agree. "as const" keeps the flags as literal names for the update call.
 */
const minutesBefore = [
  { flag: 'before15', count: 15 },
  { flag: 'before10', count: 10 },
  { flag: 'before5', count: 5 },
] as const

/** Which moments of which tasks. */
function TaskMoments({ place }: ReminderFormProps) {
  const { t } = useTranslation()
  const { reminderSettings, setReminderSettings, applyReminderPreset, updateCategoryReminder } = useFeatureContext()
  const { preset, categories, morningReminderTime } = reminderSettings
  // For 15 minutes the phone gets a whole phrase, the dialog a minus sign and the duration. The
  // order here is the order on screen.
  const chips = [
    ...minutesBefore.map(({ flag, count }) => ({
      flag,
      label:
        place === 'phone'
          ? t('reminders.beforeMinutes', { count })
          : `-${t('common.durationMinutes', { minutes: count })}`,
    })),
    { flag: 'atStart', label: t('common.start') },
    { flag: 'atEnd', label: t('common.end') },
  ] as const
  // Needs a label for every name in the list of presets. "custom" is not among them: it is shown
  // as plain text beside the choices and can't be pressed.
  const presetLabels = {
    standard: t('reminders.presetStandard'),
    aggressive: t('reminders.presetAggressive'),
    minimal: t('reminders.presetMinimal'),
  }
  return (
    <div className="grid grid-cols-1 gap-5">
      <Group title={t('settings.presets')}>
        <Choices>
          {reminderPresets.map(name => (
            <Choice key={name} isChosen={preset === name} onPress={() => applyReminderPreset(name)}>
              {presetLabels[name]}
            </Choice>
          ))}
          {preset === 'custom' && (
            <span className="inline-flex min-h-8 items-center rounded-full bg-accent-well px-3 text-sm text-accent pointer-coarse:min-h-touch">
              {t('reminders.presetCustom')}
            </span>
          )}
        </Choices>
      </Group>
      {timedCategories.map(category => (
        <Group key={category} title={t(`reminders.${category}`)}>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields */}
          <div role="group" aria-label={t(`reminders.${category}`)}>
            <Choices>
              {chips.map(({ flag, label }) => {
                // A category or flag that was never stored counts as off. The morning reminder
                // further down goes the other way: it is on unless stored as false.
                const isOn = Boolean(categories?.[category]?.[flag])
                return (
                  <Choice key={flag} isChosen={isOn} onPress={() => updateCategoryReminder(category, flag, !isOn)}>
                    {label}
                  </Choice>
                )
              })}
            </Choices>
          </div>
        </Group>
      ))}
      <Group title={t('reminders.allDayTasks')}>
        <div className="flex flex-wrap items-center gap-x-3">
          <label className="flex min-h-touch items-center gap-3">
            <input
              type="checkbox"
              className="size-5 accent-accent"
              checked={categories?.allDayTasks?.morningReminder !== false}
              onChange={({ target }) => updateCategoryReminder('allDayTasks', 'morningReminder', target.checked)}
            />
            {t('reminders.morningReminderAt')}
          </label>
          <TimeButton
            label={t('reminders.morningReminderAt')}
            time={morningReminderTime ?? reminderSettingsDefaults.morningReminderTime}
            onChange={morningReminderTime => setReminderSettings(settings => ({ ...settings, morningReminderTime }))}
          />
        </div>
      </Group>
    </div>
  )
}

const weekdays = [0, 1, 2, 3, 4, 5, 6]

/** The card of the weekly review comes whether reminders are on or not. */
function WeeklyReviewMoment() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { reminderSettings, setReminderSettings } = useFeatureContext()
  // Stored fields win over the defaults one by one: with only a day stored, the switch and the
  // time still come from the defaults.
  const review = { ...reminderSettingsDefaults.weeklyReview, ...reminderSettings.weeklyReview }
  // Merges the defaults in again before storing, so the record is whole after the first change.
  // Choosing day 3 with nothing stored also stores the default time and switch.
  const change = (changes: Partial<ReminderSettings['weeklyReview']>) =>
    setReminderSettings(settings => ({
      ...settings,
      weeklyReview: { ...reminderSettingsDefaults.weeklyReview, ...settings.weeklyReview, ...changes },
    }))
  return (
    <Group title={t('weeklyReview.title')}>
      <Switch
        label={t('settings.notifyWeeklyReview')}
        checked={review.enabled}
        onChange={enabled => change({ enabled })}
      />
      {review.enabled && (
        <>
          <ChoiceBar
            look="chips"
            label={t('task.date')}
            choices={weekdays.map(day => ({ value: day, label: weekdayName(day, 'short', language) }))}
            value={review.day}
            onChange={day => change({ day })}
          />
          <div className="flex items-center gap-3">
            {t('task.time')}
            <TimeButton label={t('task.time')} time={review.time} onChange={time => change({ time })} />
          </div>
        </>
      )}
    </Group>
  )
}

/**
 * 0 is a real choice, labelled "off", and is stored as a number.
 */
const sessionMinutes = [0, 5, 10, 15, 30]

function SessionMoments({ place }: ReminderFormProps) {
  const { t } = useTranslation()
  const { reminderSettings, setReminderSettings } = useFeatureContext()
  // The default of 10 stands in only for a missing value, so a stored 0 stays 0. A missing switch
  // counts as on, hence the comparisons with false below.
  const { enabled, upNextMinutes = 10 } = reminderSettings.hyperZelvo ?? {}
  // Unlike the weekly review, this stores only what was changed: untouched minutes stay missing
  // and go on reading as 10.
  const change = (changes: ReminderSettings['hyperZelvo']) =>
    setReminderSettings(settings => ({ ...settings, hyperZelvo: { ...settings.hyperZelvo, ...changes } }))
  const minutesKey = place === 'phone' ? 'common.minutesShort' : 'reminders.beforeMinutes'
  return (
    <Group title={t('reminders.hyperZelvoSessions')}>
      <Switch
        label={t('settings.notifySessionStart')}
        checked={enabled !== false}
        onChange={enabled => change({ enabled })}
      />
      {enabled !== false && (
        <>
          <p className="text-sm text-soft">{t('reminders.sessionReminder')}</p>
          <ChoiceBar
            look="chips"
            label={t('reminders.sessionReminder')}
            choices={sessionMinutes.map(count => ({
              value: count,
              label: count === 0 ? t('common.off') : t(minutesKey, { count }),
            }))}
            value={upNextMinutes}
            onChange={upNextMinutes => change({ upNextMinutes })}
          />
        </>
      )}
    </Group>
  )
}

interface TimeButtonProps {
  label: string
  time: string
  onChange(time: string): void
}

/**
 * Keeps nothing but whether the dialog is open. The dialog is mounted anew at each opening and so
 * starts from the current time; what it reports goes straight to the caller.
 */
function TimeButton({ label, time, onChange }: TimeButtonProps) {
  const { t } = useTranslation()
  const { isTablet, use24HourClock, formatTime } = useAppContext()
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  // The form can show two of these buttons at once, so each needs a key of its own. The call
  // stands outside the condition because hooks must run in every render.
  useHistoryBackClose({ open: isOpen, key: useId(), onClose: close, coveredBy: '' })
  // The button shows only the time, so its accessible name puts the label in front.
  return (
    <>
      <Button aria-label={`${label}${t('common.colon')}${formatTime(time)}`} onClick={() => setOpen(true)}>
        {formatTime(time)}
      </Button>
      {isOpen && (
        <TimePickerDialog
          value={time}
          onChange={onChange}
          onClose={close}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </>
  )
}
