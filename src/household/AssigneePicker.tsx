/*
 * Lets the people present in the roster be toggled as assignees. It holds no selection of its own:
 * each press hands a whole new list to `onChange`, and the parent has to pass it back as `value`
 * before a choice looks different.
 */
import { useFeatureContext } from '../core'
import { Choice, Choices } from '../ui/ChoiceBar'
import { useTranslation } from '../ui/useTranslation'
import { Avatar } from './Avatar'
import { identityOf, presentUsers } from './roster'

interface AssigneePickerProps {
  label: string
  /** Nobody stands for everybody. */
  value: string[]
  onChange(assignedUserSyncIds: string[]): void
}

/** Whose it is, where several users share the planner. */
export function AssigneePicker({ label, value, onChange }: AssigneePickerProps) {
  const { t } = useTranslation()
  const { multiUserEnabled, users } = useFeatureContext()
  const present = presentUsers(users)
  if (!multiUserEnabled || present.length === 0) return null
  // Makes a new array and leaves `value` as it is: with ['a'], pressing b gives ['a', 'b'], and
  // pressing a then gives ['b']. Ids of removed people stay in the list, though no choice shows
  // for them.
  const toggled = (user: string) => (value.includes(user) ? value.filter(other => other !== user) : [...value, user])
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1 text-sm text-soft">
        {label} {t('task.assignmentEverybodyHint')}
      </legend>
      <div className="-m-1 max-h-40 overflow-y-auto p-1">
        <Choices>
          {present.map(user => (
            <Choice
              key={identityOf(user)}
              isChosen={value.includes(identityOf(user))}
              onPress={() => onChange(toggled(identityOf(user)))}
            >
              <span className="flex min-w-0 items-center gap-2">
                <Avatar name={user.name} size={20} />
                <span className="truncate">{user.name}</span>
              </span>
            </Choice>
          ))}
        </Choices>
      </div>
    </fieldset>
  )
}
