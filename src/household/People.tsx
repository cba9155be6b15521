import { Pencil, Trash2 } from 'lucide-react'
import { type FormEvent, useId, useState } from 'react'
import { useAppContext, useBusyWhile, useFeatureContext } from '../core'
import { undoStep } from '../lib/undoStep'
import { Button } from '../ui/Button'
import { Choice } from '../ui/ChoiceBar'
import { useEscape } from '../ui/escapeStack'
import { IconButton } from '../ui/IconButton'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useTranslation } from '../ui/useTranslation'
import { Avatar } from './Avatar'
import { identityOf, presentUsers, type UserRosterEntry } from './roster'

/** Who shares the planner, and who of them uses this device. Everything counts at once. */
export function People() {
  const { t } = useTranslation()
  const { users, addUser } = useFeatureContext()
  const [isAdding, setAdding] = useState(false)
  const labelId = useId()
  return (
    <div className="grid grid-cols-1 gap-2" {...useKeptFocus<HTMLDivElement>('[data-add]')}>
      <p id={labelId} className="font-semibold">
        {t('settings.multiUserPeople')}
      </p>
      <ul aria-labelledby={labelId} className="grid grid-cols-1 empty:hidden">
        {presentUsers(users).map(user => (
          <Person key={identityOf(user)} user={user} />
        ))}
      </ul>
      {isAdding ? (
        <NameForm submitLabel={t('common.add')} onSubmit={addUser} onClose={() => setAdding(false)} />
      ) : (
        <Button data-add className="justify-self-start" onClick={() => setAdding(true)}>
          {t('common.addPerson')}
        </Button>
      )}
    </div>
  )
}

function Person({ user }: { user: UserRosterEntry }) {
  const { t } = useTranslation()
  const { updateUser, meUserSyncId, setMeUserSyncId } = useFeatureContext()
  const [isRenaming, setRenaming] = useState(false)
  const remove = useRemoval()
  const id = identityOf(user)
  const isMe = id === meUserSyncId
  return (
    <li data-row className="flex min-h-touch items-center gap-2 py-1">
      <Avatar name={user.name} size={28} />
      {isRenaming ? (
        <NameForm
          name={user.name}
          submitLabel={t('common.save')}
          onSubmit={name => updateUser(id, { name })}
          onClose={() => setRenaming(false)}
        />
      ) : (
        <>
          <span className="min-w-0 grow basis-0 wrap-anywhere">{user.name}</span>
          <Choice look="pills" isChosen={isMe} onPress={() => setMeUserSyncId(isMe ? null : id)}>
            {isMe && '✓\u00a0'}
            {t('settings.multiUserMe')}
          </Choice>
          <IconButton label={t('common.edit')} onClick={() => setRenaming(true)}>
            <Pencil size={18} />
          </IconButton>
          <IconButton label={t('common.delete')} onClick={() => remove(user)}>
            <Trash2 size={18} />
          </IconButton>
        </>
      )}
    </li>
  )
}

/** What was theirs alone is everybody's from then on, until it is undone. */
function useRemoval() {
  const { t } = useTranslation()
  const { pushUndoAction, setUndoToast } = useAppContext()
  const { updateUser, meUserSyncId, setMeUserSyncId } = useFeatureContext()
  return (user: UserRosterEntry) => {
    const id = identityOf(user)
    const wasMe = id === meUserSyncId
    function write(isGone: boolean) {
      updateUser(id, { deleted: isGone || undefined })
      if (wasMe) setMeUserSyncId(isGone ? null : id)
      return true
    }
    pushUndoAction(undoStep(false, true, write))
    write(true)
    setUndoToast({ message: t('settings.personRemoved', { name: user.name }), actionable: true })
  }
}

interface NameFormProps {
  name?: string
  submitLabel: string
  onSubmit(name: string): void
  onClose(): void
}

function NameForm({ name = '', submitLabel, onSubmit, onClose }: NameFormProps) {
  const { t } = useTranslation()
  const [typed, setTyped] = useState(name)
  useBusyWhile(typed !== name)
  useEscape(true, onClose)

  function submit(event: FormEvent) {
    event.preventDefault()
    if (!typed.trim()) return
    onSubmit(typed.trim())
    onClose()
  }
  return (
    <form onSubmit={submit} className="flex min-w-0 grow flex-wrap justify-end gap-2">
      <input
        // biome-ignore lint/a11y/noAutofocus: it was opened to be written in
        autoFocus
        aria-label={t('common.name')}
        placeholder={t('common.name')}
        value={typed}
        onChange={event => setTyped(event.target.value)}
        className="min-h-touch min-w-40 grow basis-0 field-frame px-3"
      />
      <span className="flex gap-2">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button type="submit" look="primary">
          {submitLabel}
        </Button>
      </span>
    </form>
  )
}
