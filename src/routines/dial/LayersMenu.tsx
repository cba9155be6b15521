/*
 * Shows the dial's settings in a panel above it: which layers are drawn, what stands in each
 * corner, and when ambient mode starts by itself. The three parts read from the feature context
 * and write back through its setters, without state of their own, so the open dial follows a
 * change right away. Most setters get a function that copies the stored setting and replaces one
 * field, which leaves the rest as it was. Details of the alarm and of ambient mode appear only
 * while their switch is on.
 */
import { AlarmClock, CalendarDays, CloudRain, Focus, Frame, type LucideIcon, Repeat, SunMoon } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { pressedKey } from '../../editing'
import { minutesToTime } from '../../lib/civilDate'
import { isAndroidShell } from '../../platform/bridges'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { Layer } from '../../ui/Layer'
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { placeComplication } from './complications'
import { ambientDelays, type DialLayers } from './useDialSettings'

/** From which hour on tomorrow's alarm is shown; 0 for all day. */
const alarmHours = [0, 17, 18, 19, 20, 21, 22]

/** What the dial shows, what stands in its corners, and when it comes by itself. */
export function LayersMenu({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  useHistoryBackClose({ key: 'dialLayers', onClose, coveredBy: '' })
  // The level is above the 50 of the dial, so the panel lies over it.
  return (
    <Layer
      level={60}
      aria-label={t('dial.layers')}
      onClose={onClose}
      onKeyDown={event => {
        // By the key that has opened it. Among choices, a letter chooses.
        const isOwn = !event.repeat && !(event.target instanceof HTMLSelectElement)
        // Repeats are ignored, since a key still held from opening the panel would shut it again
        // at once.
        if (isOwn && pressedKey(event) === 'l') onClose()
      }}
      backdrop={{ className: 'flex items-start justify-end p-[3vmin] pt-[calc(3vmin+3.25rem)]' }}
      className="max-h-full w-72 animate-appear ruled overflow-y-auto overscroll-contain rounded-xl bg-surface px-4 shadow-float each:py-3"
    >
      <LayerSwitches />
      <Corners />
      <AutoAmbient />
    </Layer>
  )
}

function LayerSwitches() {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { dialLayers, setDialLayers, dialAlarm, setDialAlarm, routinesEnabled } = useFeatureContext()
  // The order here is the order on screen. The first entry of each row is the field of dialLayers
  // that its switch reads and writes.
  const layers: [name: keyof DialLayers, label: string, Icon: LucideIcon][] = [
    ['solar', t('dial.layerSolar'), SunMoon],
    ['weather', t('dial.layerWeather'), CloudRain],
    ['calendars', t('dial.layerCalendars'), CalendarDays],
    ['routines', t('dial.routines'), Repeat],
    ['focus', t('dial.focus'), Focus],
    ['frames', t('dial.frames'), Frame],
  ]
  // With routines disabled only the switch is left out; the stored choice stays and counts again
  // once they are enabled.
  const offered = layers.filter(([name]) => name !== 'routines' || routinesEnabled)
  // The alarm part needs the Android shell, because the time comes from the phone. Hours are
  // stored as minutes of the day, so 18 becomes 1080, and 0 lets tomorrow's alarm show all day, as
  // no minute lies below it. A select hands back text, hence the conversion to a number.
  return (
    <div>
      {offered.map(([name, label, Icon]) => (
        <Switch
          key={name}
          label={label}
          icon={<Icon size={18} className="text-soft" />}
          checked={dialLayers[name]}
          onChange={isShown => setDialLayers(all => ({ ...all, [name]: isShown }))}
        />
      ))}
      {isAndroidShell() && (
        <>
          <Switch
            label={t('dial.layerAlarm')}
            icon={<AlarmClock size={18} className="text-soft" />}
            checked={dialAlarm.on}
            onChange={on => setDialAlarm(alarm => ({ ...alarm, on }))}
          />
          {dialAlarm.on && (
            <SelectField
              label={t('dial.alarmFrom')}
              choices={alarmHours.map(hour => ({
                value: hour * 60,
                label: hour === 0 ? t('dial.alarmAlways') : formatTime(minutesToTime(hour * 60)),
              }))}
              value={dialAlarm.fromMin}
              onChange={event => setDialAlarm(alarm => ({ ...alarm, fromMin: Number(event.target.value) }))}
            />
          )}
        </>
      )}
    </div>
  )
}

function Corners() {
  const { t } = useTranslation()
  const { dialCorners, setDialCorners, goalsProjectsEnabled, projects, habitsEnabled, activeHabits, isVisibleForUser } =
    useFeatureContext()
  // The index is the corner: it has to match the order in dialCorners and the places where
  // DialComplications draws. The names also serve as React keys, so they have to differ from each
  // other.
  const names = [t('dial.slotTopLeft'), t('dial.slotTopRight'), t('dial.slotBottomLeft'), t('dial.slotBottomRight')]
  // These values are what gets stored, so renaming one would orphan corners that are already set.
  // Habits and projects join further down with a prefix and their id.
  const choices = [
    { value: '', label: t('dial.slotEmpty') },
    { value: 'inbox', label: t('dial.inbox') },
    { value: 'done', label: t('dial.done') },
    { value: 'deadlines', label: t('dial.deadlines') },
    ...(goalsProjectsEnabled ? [{ value: 'aligned', label: t('dial.aligned') }] : []),
  ]
  return (
    <fieldset className="grid gap-2">
      <legend className="pt-3 font-semibold">{t('dial.complications')}</legend>
      {names.map((name, corner) => {
        // A corner without an entry shows the empty choice.
        const chosen = dialCorners[corner] ?? ''
        // A project that is no longer active stays on offer only in the corner that holds it, so
        // that the select still has an option for its value. In the other corners it is gone.
        // Projects the user may not see are left out everywhere.
        const offered = goalsProjectsEnabled
          ? projects.filter(
              project =>
                isVisibleForUser(project) && (project.status === 'active' || chosen === `project:${project.id}`),
            )
          : []
        // Choosing what already stands in another corner swaps the two: with the inbox top right
        // and done bottom left, picking done top right sends the inbox to the bottom left. The
        // setter therefore needs the whole list and not just this corner.
        return (
          <SelectField
            key={name}
            label={name}
            choices={choices}
            value={chosen}
            onChange={event => setDialCorners(corners => placeComplication(corners, corner, event.target.value))}
          >
            {habitsEnabled && activeHabits.length > 0 && (
              <optgroup label={t('dial.habits')}>
                {activeHabits.map(habit => (
                  <option key={habit.id} value={`habit:${habit.id}`}>
                    {habit.name}
                  </option>
                ))}
              </optgroup>
            )}
            {offered.length > 0 && (
              <optgroup label={t('dial.projects')}>
                {offered.map(project => (
                  <option key={project.id} value={`project:${project.id}`}>
                    {project.title}
                  </option>
                ))}
              </optgroup>
            )}
          </SelectField>
        )
      })}
    </fieldset>
  )
}

function AutoAmbient() {
  const { t } = useTranslation()
  // Turning the switch off leaves the delay and the other choice stored, so they come back with
  // it. The dial compares the delay once a minute, so the real wait can be up to a minute longer
  // than chosen.
  const { dialAmbient, setDialAmbient } = useFeatureContext()
  const { auto, fromDuzaruz, delayMin } = dialAmbient
  return (
    <div className="grid gap-2">
      <Switch
        label={t('dial.autoAmbient')}
        checked={auto}
        onChange={next => setDialAmbient(ambient => ({ ...ambient, auto: next }))}
      />
      {auto && (
        <>
          <span className="text-sm text-soft">{t('dial.autoAmbientAfter')}</span>
          <ChoiceBar
            look="segments"
            label={t('dial.autoAmbientAfter')}
            choices={ambientDelays.map(minutes => ({
              value: minutes,
              label: t('common.durationMinutes', { minutes }),
            }))}
            value={delayMin}
            onChange={next => setDialAmbient(ambient => ({ ...ambient, delayMin: next }))}
          />
          <Switch
            label={t('dial.ambientFromDuzaruz')}
            checked={fromDuzaruz}
            onChange={next => setDialAmbient(ambient => ({ ...ambient, fromDuzaruz: next }))}
          />
        </>
      )}
    </div>
  )
}
