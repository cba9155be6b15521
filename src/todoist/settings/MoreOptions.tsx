/*
 * Draws the less common choices: the place for imported tasks, overdue ones, and whether and how
 * often an import runs by itself. Changes go to updateSettings at once, one field at a time.
 */
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { hasTodayRule } from '../rules/scope'
import type { TodoistDestination, TodoistSettings } from '../todoistTypes'
import { Fold } from './Fold'
import { useTodoist } from './useTodoist'

const destinations: TodoistDestination[] = ['due', 'today', 'inbox']

/** Where tasks go, and whether they come by themselves. */
export function MoreOptions({ isLocked }: { isLocked: boolean }) {
  const { t } = useTranslation()
  // The overdue switch shows only under a rule about today. Hiding it doesn't reset
  // includeOverdue, so the old choice is back when the switch is.
  const { settings, updateSettings, connected } = useTodoist()
  // The fieldset locks everything in it during a run; the switch for automatic import needs a
  // connection besides. A select answers with text, hence Number: '0' becomes 0, by hand only. The
  // four intervals have to match those in normalizeTodoistSettings, which turns any other into 5.
  return (
    <Fold title={t('todoist.options')}>
      <fieldset disabled={isLocked} className="grid min-w-0 grid-cols-1 gap-3">
        {hasTodayRule(settings) && (
          <Switch
            label={t('todoist.overdue')}
            checked={settings.includeOverdue}
            onChange={includeOverdue => updateSettings({ includeOverdue })}
          />
        )}
        <SelectField
          label={t('todoist.destination')}
          choices={destinations.map(place => ({ value: place, label: t(`todoist.destinations.${place}`) }))}
          value={settings.destination}
          onChange={({ target }) => updateSettings({ destination: target.value as TodoistDestination })}
        />
        <Switch
          label={t('todoist.enabled')}
          hint={!connected && t('todoist.errors.tokenRequired')}
          disabled={!connected}
          checked={settings.enabled}
          onChange={enabled => updateSettings({ enabled })}
        />
        <SelectField
          label={t('todoist.interval')}
          choices={[
            { value: 0, label: t('todoist.manual') },
            ...[1, 5, 15].map(count => ({ value: count, label: t('todoist.minutes', { count }) })),
          ]}
          value={settings.intervalMinutes}
          onChange={({ target }) =>
            updateSettings({ intervalMinutes: Number(target.value) as TodoistSettings['intervalMinutes'] })
          }
        />
      </fieldset>
    </Fold>
  )
}
