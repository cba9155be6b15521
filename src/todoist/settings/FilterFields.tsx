/*
 * Draws the controls that narrow an import by priority, project and label, and that say how these
 * combine. It keeps no state: a change goes to updateSettings as a patch of one field, and the new
 * settings come back through useTodoist. The project and label lists need the catalog; until it is
 * there, a note stands in their place and the stored choice remains.
 */
import { Choice, Choices } from '../../ui/ChoiceBar'
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import type { TodoistLabel, TodoistProject } from '../todoistTypes'
import { Fold } from './Fold'
import { PickList } from './PickList'
import { useTodoist } from './useTodoist'

/**
 * A chosen project or label that is dropped here still shows in PickList, marked as missing.
 */
const present = <Group extends TodoistProject | TodoistLabel>(groups: Record<string, Group>): Group[] =>
  Object.values(groups).filter(group => !group.is_deleted && !group.is_archived)

/** By project, label and priority. */
export function FilterFields() {
  const { t } = useTranslation()
  const { settings, updateSettings, catalog } = useTodoist()
  // The onChange handlers below use the names projects and labels again, there for the newly
  // picked list.
  const { priorities, projects, labels } = settings
  // Builds a new array: from [1, 2], pressing 2 gives [1] and pressing 4 gives [1, 2, 4].
  const toggled = (priority: number) =>
    priorities.includes(priority) ? priorities.filter(other => other !== priority) : [...priorities, priority]

  // Projects are chosen by id, so a renamed one stays chosen, and one without a name shows its id.
  // Labels are chosen by name: a renamed one counts as missing, and one without a name can't be
  // offered.
  return (
    <Fold title={t('todoist.advanced')}>
      <p className="text-sm text-soft">{t('todoist.ruleHelp')}</p>
      <Fold title={t('todoist.priorities')} count={priorities.length}>
        <Choices>
          {[1, 2, 3, 4].map(priority => (
            <Choice
              key={priority}
              isChosen={priorities.includes(priority)}
              onPress={() => updateSettings({ priorities: toggled(priority) })}
            >
              {t('task.priorityShort', { priority })}
            </Choice>
          ))}
        </Choices>
      </Fold>
      <Fold title={t('todoist.projects')} count={projects.length}>
        {catalog ? (
          <PickList
            offered={new Map(present(catalog.projects).map(({ id, name }) => [id, name || id]))}
            chosen={projects}
            onChange={projects => updateSettings({ projects })}
          />
        ) : (
          <p className="text-sm text-soft">{t('todoist.noCatalog')}</p>
        )}
        <Switch
          label={t('todoist.subprojects')}
          checked={settings.subprojects}
          onChange={subprojects => updateSettings({ subprojects })}
        />
      </Fold>
      <Fold title={t('todoist.labels')} count={labels.length}>
        {catalog ? (
          <PickList
            offered={new Map(present(catalog.labels).flatMap(({ name }) => (name ? [[name, name]] : [])))}
            chosen={labels}
            onChange={labels => updateSettings({ labels })}
          />
        ) : (
          <p className="text-sm text-soft">{t('todoist.noCatalog')}</p>
        )}
        <Switch
          label={t('todoist.labelAll')}
          checked={settings.labelMatch === 'all'}
          onChange={isAll => updateSettings({ labelMatch: isAll ? 'all' : 'any' })}
        />
      </Fold>
      <SelectField
        label={t('todoist.filters')}
        choices={[
          { value: 'all', label: t('todoist.all') },
          { value: 'any', label: t('todoist.any') },
        ]}
        value={settings.match}
        onChange={({ target }) => updateSettings({ match: target.value === 'any' ? 'any' : 'all' })}
      />
      <Switch
        label={t('todoist.todayOnly')}
        checked={settings.todayOnly}
        onChange={todayOnly => updateSettings({ todayOnly })}
      />
    </Fold>
  )
}
