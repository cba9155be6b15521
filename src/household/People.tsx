/*
 * Manages the roster: adding, renaming and removing people, and choosing which of them uses this
 * device. `People` lists the present ones as `Person` rows, and both open `NameForm`, which hands
 * over a trimmed name and closes itself. There is no draft of the whole: each action writes
 * through the feature context, whose `users` feed the list. A new name that matches a removed
 * person takes a detour by `NamesakeQuestion`, and a removal goes through `useRemoval`, which
 * makes it undoable.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { type FormEvent, useId, useState } from 'react'
import { useAppContext, useBusyWhile, useFeatureContext } from '../core'
import { undoStep } from '../lib/undoStep'
import { isVaultSyncEnabled } from '../syncServer'
import { Button } from '../ui/Button'
import { Choice } from '../ui/ChoiceBar'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import { Dialog } from '../ui/Dialog'
import { useEscape } from '../ui/escapeStack'
import { IconButton } from '../ui/IconButton'
import { Switch } from '../ui/Switch'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useTranslation } from '../ui/useTranslation'
import { Avatar } from './Avatar'
import { identityOf, presentUsers, removedNamesake, type UserRosterEntry } from './roster'

interface PeopleProps {
  /** Whether the planner can be shared from here. */
  canShare: boolean
}

/** Who shares the planner, and who of them uses this device. Everything counts at once. */
export function People({ canShare }: PeopleProps) {
  const { t } = useTranslation()
  const { users, addUser, multiUserEnabled, isEverybodys, answerWhoseDevice, setMeUserSyncId } = useFeatureContext()
  const [isAdding, setAdding] = useState(false)
  const [namesake, setNamesake] = useState<Namesake>()
  const labelId = useId()

  // A name that matches a removed person, apart from case and outer spaces, waits in `namesake`
  // and nothing is written yet. Only removed people are compared, so the name of somebody present
  // goes straight to `addUser`.
  function add(name: string) {
    const removed = removedNamesake(users, name)
    if (removed) setNamesake({ removed, name })
    else addUser(name)
  }
  return (
    <div className="grid grid-cols-1 gap-2" {...useKeptFocus<HTMLDivElement>('[data-add]')}>
      <p id={labelId} className="font-semibold">
        {t('settings.multiUserPeople')}
      </p>
      <ul aria-labelledby={labelId} className="grid grid-cols-1 empty:hidden">
        {presentUsers(users).map(user => (
          <Person key={identityOf(user)} user={user} canShare={canShare} />
        ))}
      </ul>
      {presentUsers(users).length > 0 && (canShare || multiUserEnabled) && (
        <Switch
          label={t('settings.deviceOfEverybody')}
          checked={isEverybodys}
          onChange={isOn => (isOn ? answerWhoseDevice(null) : setMeUserSyncId(null))}
        />
      )}
      {isAdding ? (
        <NameForm submitLabel={t('common.add')} onSubmit={add} onClose={() => setAdding(false)} />
      ) : (
        <Button data-add className="justify-self-start" onClick={() => setAdding(true)}>
          {t('common.addPerson')}
        </Button>
      )}
      {namesake && <NamesakeQuestion {...namesake} onClose={() => setNamesake(undefined)} />}
    </div>
  )
}

interface Namesake {
  /**
   * The one removed last, where several match. The question shows the name as it is spelled here,
   * which may differ from the typed one.
   */
  removed: UserRosterEntry
  /** As it was typed now. */
  name: string
}

/** Whoever comes back finds all that was theirs; somebody new of the same name must not. */
function NamesakeQuestion({ removed, name, onClose }: Namesake & { onClose(): void }) {
  const { t } = useTranslation()
  const { addUser, updateUser } = useFeatureContext()
  // Builds the click handler of either button: it closes the question, then does the one write.
  // Closing without an answer writes nothing, and the typed name is lost, since its form has
  // closed by then.
  const answer = (write: () => void) => () => {
    onClose()
    write()
  }
  return (
    <Dialog
      level={60}
      title={t('settings.personNamesakeTitle', { name: removed.name })}
      closeLabel={t('common.cancel')}
      onClose={onClose}
    >
      <p>{t('settings.personNamesake', { name: removed.name })}</p>
      <div className="mt-6 flex flex-wrap justify-end gap-3">
        <Button onClick={answer(() => addUser(name))}>{t('settings.personNew')}</Button>
        <Button look="primary" onClick={answer(() => updateUser(identityOf(removed), { deleted: undefined }))}>
          {t('settings.personSame')}
        </Button>
      </div>
    </Dialog>
  )
}

function Person({ user, canShare }: PeopleProps & { user: UserRosterEntry }) {
  const { t } = useTranslation()
  const { updateUser, meUserSyncId, setMeUserSyncId, multiUserEnabled, setMultiUserEnabled } = useFeatureContext()
  const [isRenaming, setRenaming] = useState(false)
  const [isLeaving, setLeaving] = useState(false)
  const remove = useRemoval()
  // The `syncId`, or the `id` where there is none. Updates and `meUserSyncId` go by this value, so
  // a bare `user.id` would miss entries that have both.
  const id = identityOf(user)
  const isMe = id === meUserSyncId
  /** Whoever hears one button of the list knows whose it is. */
  const ofPerson = t('common.colon') + user.name
  // Pressing the row that is chosen already leaves the device without a user. `isMe` still holds
  // the value from before the press in both lines, so the second one acts on a new choice only: it
  // turns the shared mode on where that is off and the planner can be shared. Taking the choice
  // back doesn't turn the mode off.
  function chooseMe() {
    setMeUserSyncId(isMe ? null : id)
    if (!isMe && !multiUserEnabled && canShare) setMultiUserEnabled(true)
  }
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
          <Choice look="pills" label={t('settings.multiUserMe') + ofPerson} isChosen={isMe} onPress={chooseMe}>
            {isMe && '✓\u00a0'}
            {t('settings.multiUserMe')}
          </Choice>
          <IconButton label={t('common.edit') + ofPerson} onClick={() => setRenaming(true)}>
            <Pencil size={18} />
          </IconButton>
          <IconButton label={t('common.delete') + ofPerson} onClick={() => setLeaving(true)}>
            <Trash2 size={18} />
          </IconButton>
        </>
      )}
      {isLeaving && (
        <ConfirmDialog
          level={60}
          title={t('settings.personRemoveTitle', { name: user.name })}
          question={t('settings.personRemoveQuestion', { name: user.name })}
          note={isVaultSyncEnabled() ? t('settings.personRemoveDevice', { name: user.name }) : undefined}
          confirmLabel={t('common.remove')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => remove(user)}
          onClose={() => setLeaving(false)}
        />
      )}
    </li>
  )
}

/** What was theirs alone is everybody's from then on, until it is undone. */
function useRemoval() {
  const { t } = useTranslation()
  const { pushUndoAction, setUndoToast } = useAppContext()
  const { updateUser } = useFeatureContext()
  return (user: UserRosterEntry) => {
    function write(isGone: boolean) {
      // The entry is marked and stays in the list. Undoing clears the mark with undefined, the
      // same value by which `NamesakeQuestion` brings a person back.
      updateUser(identityOf(user), { deleted: isGone || undefined })
      return true
    }
    // The two booleans are what `write` takes for before and after: present, then gone. The
    // removal itself is the call below.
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
  // Compares with the name the form was opened with: 'Anna' typed over 'Ann' counts as busy, and
  // going back to 'Ann' ends it.
  useBusyWhile(typed !== name)
  useEscape(true, onClose)

  function submit(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // A name of nothing but spaces leaves the form open and writes nothing.
    if (!typed.trim()) return
    // In `People` this may open the question about a namesake. That state lives in the parent, so
    // it outlasts this form, which closes next.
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
