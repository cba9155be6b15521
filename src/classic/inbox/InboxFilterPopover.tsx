/*
 * Lets the user choose which tasks the inbox shows: by completion, by kind, by project and by tag.
 * The choices live in the app context and are written there at once, so there is nothing to
 * confirm and closing loses nothing. Projects and tags are first reduced to what this user may see
 * plus what is already chosen, then handed to one shared list of toggles. The groups for kind and
 * project appear only while goals and projects are enabled.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { allTags } from '../../lib/tags'
import { isMainInboxTask } from '../../tasks'
import { Button } from '../../ui/Button'
import { Choice, Choices } from '../../ui/ChoiceBar'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { SwitchChoices } from '../../views'
import { Popover } from '../Popover'
import { useInboxFilterActive } from './useInboxFilterActive'

interface InboxFilterPopoverProps {
  /**
   * Comes from a ref, so it is null as long as the button is not in the document.
   */
  anchor: Element | null
  onClose(): void
}

export function InboxFilterPopover({ anchor, onClose }: InboxFilterPopoverProps) {
  const { t } = useTranslation()
  const app = useAppContext()
  const { goalsProjectsEnabled, projects, isVisibleForUser } = useFeatureContext()
  // What the filter holds can be taken out of it.
  const openProjects = projects.filter(
    project =>
      project.status === 'active' && (isVisibleForUser(project) || app.inboxProjectFilter.includes(project.id)),
  )
  // Tags are gathered from the main inbox alone, so one that is used elsewhere only is not
  // offered.
  const inbox = app.unscheduledTasks.filter(isMainInboxTask)
  // Kept apart from the full list on purpose of the next step: it answers which tags the user
  // would find on visible tasks.
  const visibleTags = allTags(inbox.filter(isVisibleForUser))
  // Starts from the tags of the whole inbox and keeps those that are visible or chosen. With home
  // on a visible task and work and tax on hidden ones, a filter holding work gives home and work;
  // tax stays out, so its name isn't shown to someone who can't see its task.
  const tags = allTags(inbox).filter(tag => visibleTags.includes(tag) || app.inboxTagFilter.includes(tag))
  // Decides only whether the button to clear is there; the groups below don't depend on it.
  const isActive = useInboxFilterActive()

  // Goes back to the state that useInboxFilterActive takes for inactive, so the two have to change
  // together. Not every switch goes to false: tasks of projects are hidden by default, and false
  // there would leave the filter active while goals and projects are enabled. The priority is left
  // alone, as it has a button of its own.
  function clearAll() {
    app.setHideCompletedInbox(false)
    app.setHideProjectTasksInbox(true)
    app.setHideStandaloneTasksInbox(false)
    app.setInboxTagFilter([])
    app.setInboxProjectFilter([])
  }
  return (
    <Popover
      anchor={anchor}
      container="[data-inbox-container]"
      label={t('common.filterInbox')}
      className="w-80 p-4 pt-2"
      onClose={onClose}
    >
      <div className="-mr-3 flex items-center">
        <h2 className="grow font-semibold">{t('common.filterInbox')}</h2>
        {isActive && (
          <Button look="text" onClick={clearAll}>
            {t('sched.clearAll')}
          </Button>
        )}
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </div>
      <div className="grid grid-cols-1 gap-3">
        <Group title={t('common.status')}>
          <SwitchChoices
            isOn={app.hideCompletedInbox}
            toggle={() => app.setHideCompletedInbox(isHidden => !isHidden)}
            offLabel={t('inbox.filter.incompleteAndComplete')}
            onLabel={t('inbox.filter.incompleteOnly')}
          />
        </Group>
        {goalsProjectsEnabled && (
          <Group title={t('common.type')}>
            <Choices>
              <span title={t('inbox.filter.projectTasksHint')}>
                <Choice
                  look="filters"
                  isChosen={!app.hideProjectTasksInbox}
                  onPress={() => app.setHideProjectTasksInbox(isHidden => !isHidden)}
                >
                  {t('inbox.filter.projectTasks')}
                </Choice>
              </span>
              <span title={t('inbox.filter.standaloneHint')}>
                <Choice
                  look="filters"
                  isChosen={!app.hideStandaloneTasksInbox}
                  onPress={() => app.setHideStandaloneTasksInbox(isHidden => !isHidden)}
                >
                  {t('sched.standalone')}
                </Choice>
              </span>
            </Choices>
          </Group>
        )}
        {goalsProjectsEnabled && openProjects.length > 0 && (
          <Group title={t('sched.projects')}>
            <ListChoices
              values={openProjects.map(({ id, title }) => ({ value: id, label: title }))}
              chosen={app.inboxProjectFilter}
              onChange={app.setInboxProjectFilter}
            />
          </Group>
        )}
        {tags.length > 0 && (
          <Group title={t('sched.tags')}>
            <ListChoices
              values={tags.map(tag => ({ value: tag, label: `#${tag}` }))}
              chosen={app.inboxTagFilter}
              onChange={app.setInboxTagFilter}
            />
          </Group>
        )}
      </div>
    </Popover>
  )
}

/**
 * The title is a plain heading above whatever choices it is given.
 */
const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h3 className="pb-1 text-sm text-soft">{title}</h3>
    {children}
  </section>
)

/**
 * The choice is held by the caller; the list only reports what it should become.
 */
interface ListChoicesProps {
  /**
   * The value is what the filter stores and also serves as the React key, so it must be unique in
   * the list. The label is only shown: a tag has its # there and not in its value.
   */
  values: { value: string; label: string }[]
  chosen: string[]
  /**
   * Gets the whole new selection, not the one value that was pressed.
   */
  onChange(values: string[]): void
}

/**
 * Several values can be chosen at once, and pressing a chosen one takes it out.
 */
const ListChoices = ({ values, chosen, onChange }: ListChoicesProps) => (
  <Choices>
    {values.map(({ value, label }) => {
      // With a and b chosen, pressing b reports a alone, and pressing c reports a, b, c. Each time
      // it is a new array, so the one in the app context is not changed in place.
      const isChosen = chosen.includes(value)
      return (
        <Choice
          look="filters"
          key={value}
          isChosen={isChosen}
          onPress={() => onChange(isChosen ? chosen.filter(other => other !== value) : [...chosen, value])}
        >
          {label}
        </Choice>
      )
    })}
  </Choices>
)
