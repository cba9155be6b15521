/*
 * Lets the user edit the calendar feeds as one list of like rows, although the main feed is kept
 * in separate settings and the others in a list. A row reports only the fields that changed, and
 * `change` decides by the id where they go: into the local draft, the main feed's settings or the
 * list. The id thus settles how a feed is stored, and two moves change it: a main feed that loses
 * its address joins the list under a new id, and gets its place back when an address is typed
 * again. Rows without an address are kept, so a form can be finished later.
 */
import { ChevronDown, Plus, Trash2 } from 'lucide-react'
import { type Ref, useRef, useState } from 'react'
import { useAppContext, useSyncContext } from '../../core'
import { type CalendarFeed, newFeedId, parsePrimaryFeedMeta, primaryFeedId } from '../../tasks'
import { Button } from '../../ui/Button'
import { ColorSwatches } from '../../ui/ColorSwatches'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { Switch } from '../../ui/Switch'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { allFeeds, nameOf } from '../feeds/feedSources'
import { AddressField, CommittedField, PasswordField } from './fields'
import { TooLarge } from './TooLarge'

/**
 * Spread into a fresh object at each use, so the draft and every added row start alike without
 * sharing an object.
 */
const emptyFeed = { name: '', url: '', username: '', password: '', color: 'bg-blue-600', enabled: true }

/**
 * `clearMain` gives such ids. The hyphen keeps the main feed itself, whose id is the bare one,
 * from matching. A feed with this prefix that has an address is treated as an ordinary one.
 */
const isFormerMain = ({ id, url }: CalendarFeed) => !url && id.startsWith(`${primaryFeedId}-`)

/** Adds, changes and removes the calendars that the planner fetches from an address. */
export function CalendarFeedsEditor() {
  const { t } = useTranslation()
  const sync = useSyncContext()
  const { setSyncUrl, setCalendarUrlAuth, setPrimaryCalendarMeta, setIcsCalendars } = sync
  const feeds: CalendarFeed[] = allFeeds(sync)
  // Looked for only while there is no main address: otherwise typing an address into the old row
  // would overwrite the present main feed.
  const formerMain = sync.syncUrl ? undefined : feeds.find(isFormerMain)
  /** The form of the next calendar, which is stored with its first word. */
  const [draft, setDraft] = useState<CalendarFeed>(() => ({ id: newFeedId(new Date()), ...emptyFeed }))
  // Starts as the id of the draft, so a draft that was stored with nothing but a name still counts
  // as the form that was begun.
  const [newId, setNewId] = useState(draft.id)
  // After a removal the empty form does not spring up in the place of the last row.
  const [hasRemoved, setHasRemoved] = useState(false)
  // Waits for the answer in the dialog; until then the feed stays stored.
  const [removed, setRemoved] = useState<CalendarFeed | null>(null)
  const { isMobile } = useAppContext()
  // On a phone, it would fill the page.
  const isDraftShown = feeds.length === 0 && !isMobile && !hasRemoved
  const rows = isDraftShown ? [draft] : feeds
  // The newest row while it lacks an address. `add` goes back to it instead of beginning another.
  const begun = rows.find(({ id, url }) => id === newId && !url)
  // Null also when the begun row is folded up, as its fields are then not rendered; `add` then
  // does create a new row.
  const begunName = useRef<HTMLInputElement>(null)

  /** The parts of the main feed are settings of their own. */
  function changePrimary({ url, username, password, passwordHost, ...meta }: Partial<CalendarFeed>) {
    // Compared with undefined, not tested for being empty, since an empty text is a real change:
    // it clears the address, the user name or the password.
    if (url !== undefined) setSyncUrl(url)
    if (username !== undefined) setCalendarUrlAuth(login => ({ ...login, username }))
    // Both login updates build on the latest state, because `restoreMain` sends user name and
    // password in one call and neither may undo the other. The host is stored only along with its
    // password.
    if (password !== undefined) setCalendarUrlAuth(login => ({ ...login, password, passwordHost }))
    // What is left over, such as name, colour or the switch. A change of the address alone leaves
    // nothing here and writes nothing.
    if (Object.keys(meta).length > 0) setPrimaryCalendarMeta(present => ({ ...present, ...meta }))
  }
  /** Without an address, it is one of the others: so its row and its login stay until it is removed. */
  function clearMain(main: CalendarFeed) {
    // Empties the settings of the main feed first; `main` still holds the values from the last
    // render, so the copy below keeps name, colour and login. The copy needs another id, or
    // `change` and `remove` would take it for the main feed.
    remove(main)
    setIcsCalendars(list => [{ ...main, id: `${primaryFeedId}-${newFeedId(new Date())}`, url: '' }, ...list])
  }
  /** What was written on its events hangs on its being the main one. */
  function restoreMain({ id, ...main }: CalendarFeed) {
    // The id is split off above, because `changePrimary` would otherwise store it among the meta
    // values.
    setIcsCalendars(list => list.filter(feed => feed.id !== id))
    changePrimary(main)
  }
  function changeDraft(changes: Partial<CalendarFeed>) {
    const changed = { ...draft, ...changes }
    // A colour or a switch alone does not store the draft. Choose red, and it stays here; then
    // type "Work", and one feed with that name and red goes into the list.
    if (!changed.name && !changed.url) return setDraft(changed)
    setIcsCalendars(list => [...list, changed])
    // The next draft needs a new id at once. With the old one, `change` would take the stored feed
    // for the draft and append it again at each edit.
    setDraft({ id: newFeedId(new Date()), ...emptyFeed })
  }
  function change(feed: CalendarFeed, changes: Partial<CalendarFeed>) {
    const { id } = feed
    // The order matters: the case of the emptied main address must come before the general one for
    // the main feed. A change of the name carries no `url`, so it does not count as emptied.
    if (id === draft.id) changeDraft(changes)
    else if (id === primaryFeedId && changes.url === '') clearMain(feed)
    else if (id === primaryFeedId) changePrimary(changes)
    else if (id === formerMain?.id && changes.url) restoreMain({ ...feed, ...changes })
    else setIcsCalendars(list => list.map(feed => (feed.id === id ? { ...feed, ...changes } : feed)))
  }
  function remove({ id }: CalendarFeed) {
    setHasRemoved(true)
    // The main feed is not in the list, so removing it means clearing its three settings below.
    if (id !== primaryFeedId) return setIcsCalendars(list => list.filter(feed => feed.id !== id))
    setSyncUrl('')
    setCalendarUrlAuth({ username: '', password: '' })
    setPrimaryCalendarMeta(parsePrimaryFeedMeta(null))
  }
  function add() {
    if (begunName.current) return begunName.current.focus()
    // Made once, outside the updater, so that the stored row and `newId` carry the same id.
    const id = newFeedId(new Date())
    setIcsCalendars(list => [...list, { id, ...emptyFeed }])
    setNewId(id)
  }

  // A row with an address is removed only after a question, one without goes at once, and the
  // draft has nothing to remove. The draft is not marked as new either, so it does not draw the
  // focus when the settings open.
  return (
    <div {...useKeptFocus<HTMLDivElement>()} className="grid grid-cols-1 gap-4">
      {rows.length > 0 && (
        <ul className="grid grid-cols-1 gap-2">
          {rows.map(feed => (
            <FeedRow
              // The field in which somebody types stays the same.
              key={feed === formerMain ? primaryFeedId : feed.id}
              feed={feed}
              isNew={feed.id === newId && !isDraftShown}
              nameField={feed === begun ? begunName : undefined}
              onChange={changes => change(feed, changes)}
              onRemove={isDraftShown ? undefined : () => (feed.url ? setRemoved(feed) : remove(feed))}
            />
          ))}
        </ul>
      )}
      <Button
        className="justify-self-start"
        // The press may be meant to finish the form. If it left the field first, it would then begin another one.
        onMouseDown={event => begun && event.preventDefault()}
        onClick={add}
      >
        <Plus size={18} />
        {t('settings.addCalendar')}
      </Button>
      <AddressHelp />
      {removed && (
        <ConfirmDialog
          title={t('settings.removeCalendar')}
          question={t('settings.removeCalendarConfirm', { name: nameOf(removed) })}
          confirmLabel={t('common.remove')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => remove(removed)}
          onClose={() => setRemoved(null)}
        />
      )}
    </div>
  )
}

interface FeedRowProps {
  feed: CalendarFeed
  /** Was added just now: the user goes on to name it. */
  isNew: boolean
  /**
   * Passed only to the begun row, which is how `add` finds the field to focus.
   */
  nameField?: Ref<HTMLInputElement>
  onChange(changes: Partial<CalendarFeed>): void
  /**
   * Left out for the draft, which hides the button.
   */
  onRemove?(): void
}

/** One line, which opens to all that can be changed. */
function FeedRow(props: FeedRowProps) {
  const { t } = useTranslation()
  const { feed, onChange } = props
  // A feed that never stored `enabled` counts as switched on, as only false turns the switch off
  // below.
  const { url = '', color = 'bg-gray-600', enabled } = feed
  // Read at the first render only: a row without an address starts open, and does not snap shut
  // when one is entered.
  const [isOpen, setIsOpen] = useState(!url)
  return (
    <li data-row className="rounded-lg border">
      <div className="flex items-center gap-3 pr-3">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className="flex min-h-12 min-w-0 grow items-center gap-3 rounded-lg px-3 text-left hover:bg-well"
        >
          <span className={`size-3 shrink-0 forced-color-adjust-none rounded-full ${color}`} />
          <span className="min-w-0 grow truncate">{nameOf(feed) || t('settings.newCalendar')}</span>
          <ChevronDown size={18} className={`shrink-0 text-soft transition-transform ${isOpen ? 'rotate-180' : ''}`} />
        </button>
        <Switch
          label={t('settings.calendarEnabled')}
          checked={enabled !== false}
          onChange={isShown => onChange({ enabled: isShown })}
        />
      </div>
      <div className="px-3 pb-3 empty:hidden">
        <TooLarge address={url} />
      </div>
      {isOpen && <FeedFields {...props} />}
    </li>
  )
}

function FeedFields({ feed, isNew, nameField, onChange, onRemove }: FeedRowProps) {
  const { t } = useTranslation()
  const { name = '', url = '', username = '', color = 'bg-gray-600' } = feed
  // Brings up the login fields while the address is still being typed, before it is stored.
  const [isTyped, setTyped] = useState(false)
  return (
    <div className="grid grid-cols-1 gap-3 px-3 pt-1 pb-3">
      <CommittedField
        label={t('habit.habitName')}
        placeholder={t('settings.calendarNamePlaceholder')}
        value={name}
        autoFocus={isNew}
        ref={nameField}
        onCommit={text => onChange({ name: text })}
      />
      <AddressField
        label={t('settings.calendarAddress')}
        placeholder="https://cloud.example.com/remote.php/dav/calendars/user/calendar-name/?export"
        value={url}
        onCommit={address => onChange({ url: address })}
        onType={setTyped}
      />
      {(url || isTyped) && (
        <div className="grid grid-cols-1 gap-3 sm:grid-cols-2">
          <CommittedField
            label={t('common.username')}
            value={username}
            onCommit={text => onChange({ username: text })}
          />
          <PasswordField label={t('common.password')} login={feed} address={url} onCommit={onChange} />
        </div>
      )}
      <ColorSwatches
        of="calendar"
        color={color}
        onChoose={chosen => onChange({ color: chosen })}
        className="-mx-1 grid w-max grid-cols-5 gap-x-4"
      />
      {onRemove && (
        <Button look="danger" className="-ml-4 justify-self-start" onClick={onRemove}>
          <Trash2 size={18} />
          {t('settings.removeCalendar')}
        </Button>
      )}
    </div>
  )
}

/** Where other programs publish their calendars. */
function AddressHelp() {
  const { t } = useTranslation()
  const [isOpen, setIsOpen] = useState(false)
  return (
    <div className="text-sm text-soft">
      <span>{t(isOpen ? 'settings.calendarUrlHelp' : 'settings.calendarUrlHelpPrompt')}</span>
      <Button look="text" className="-my-3" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        {t(isOpen ? 'settings.showLess' : 'settings.showMore')}
      </Button>
    </div>
  )
}
