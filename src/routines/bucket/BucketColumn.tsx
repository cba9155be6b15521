/*
 * Draws one list: a heading that can be renamed, the open items, the done ones and a field for a
 * new one. The items come in through the props, while names and changes go through the app context
 * and `useBucketItems`. Both text fields keep their draft in local state and save it by one
 * function, which is also handed to `useBeforeGone` so that a draft outlives its field.
 */
import { EyeOff, Plus } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { useRowDrag } from '../../editing'
import { isComposing } from '../../lib/composition'
import type { BucketId, Task } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTranslation } from '../../ui/useTranslation'
import { BucketItem } from './BucketItem'
import { useBucketItems } from './useBucketItems'

interface BucketColumnProps {
  bucket: BucketId
  open: Task[]
  done: Task[]
  /** Ready to be typed into. */
  takesFocus: boolean
}

/** One of the two lists. */
export function BucketColumn({ bucket, open, done, takesFocus }: BucketColumnProps) {
  const { t } = useTranslation()
  const { bucketConfig, updateBucketConfig } = useAppContext()
  const { moveTo } = useBucketItems()
  // The drag reports places within `open`, which are turned into items here, so both must count
  // the same rows. Done rows get no `drag` and stay out of it.
  const rows = useRowDrag((from, to) => moveTo(open[from], open[to]))
  const { headings } = bucketConfig
  const otherList = headings[bucket === 'b1' ? 'b2' : 'b1']
  return (
    <section aria-label={headings[bucket]} className="flex min-w-0 flex-col">
      <div className="flex items-center">
        <Heading bucket={bucket} count={open.length} />
        {bucket === 'b2' && (
          <IconButton label={t('bucket.hideList')} onClick={() => updateBucketConfig({ secondListHidden: true })}>
            <EyeOff size={18} />
          </IconButton>
        )}
      </div>
      <ul className="grid grid-cols-1">
        {open.map((item, place) => (
          <BucketItem key={item.id} item={item} otherList={otherList} drag={{ place, rows }} />
        ))}
      </ul>
      {open.length === 0 && <p className="px-2 py-3 text-soft">{t('bucket.empty')}</p>}
      <ul className="grid grid-cols-1">
        {done.map(item => (
          <BucketItem key={item.id} item={item} otherList={otherList} />
        ))}
      </ul>
      <NewItem bucket={bucket} takesFocus={takesFocus} />
    </section>
  )
}

/** A press renames the list. */
function Heading({ bucket, count }: { bucket: BucketId; count: number }) {
  const { t } = useTranslation()
  const { bucketConfig, updateBucketConfig } = useAppContext()
  const { headings } = bucketConfig
  // Null means that the heading is shown, a string that it is being edited. An emptied field is
  // therefore still an edit.
  const [name, setName] = useState<string | null>(null)
  // Blank or unchanged text saves nothing: two spaces trim to an empty string, and the old name
  // stays. Outside an edit `name` is null, so a call then changes nothing either.
  const commit = () => {
    const typed = name?.trim()
    // The other list's name is spread in, since `headings` is passed as a whole.
    if (typed && typed !== headings[bucket]) updateBucketConfig({ headings: { ...headings, [bucket]: typed } })
    setName(null)
  }
  // Escape drops the draft instead of saving it, and is listened for only during an edit.
  useEscape(name !== null, () => setName(null))
  useBeforeGone(commit)
  if (name === null) {
    return (
      <h3 className="min-w-0 grow font-semibold">
        <button
          type="button"
          title={t('bucket.renameList')}
          onClick={() => setName(headings[bucket])}
          className="min-h-touch w-full truncate rounded-md px-2 text-left hover:bg-well"
        >
          {headings[bucket]} {count > 0 && <span className="font-normal text-soft">{count}</span>}
        </button>
      </h3>
    )
  }
  return (
    <input
      aria-label={t('bucket.renameList')}
      // biome-ignore lint/a11y/noAutofocus: it takes the place of the heading that was pressed
      autoFocus
      maxLength={40}
      value={name}
      onChange={event => setName(event.target.value)}
      onBlur={commit}
      onKeyDown={event => {
        // Enter only takes the focus away and leaves the saving to `onBlur`, so both ways of
        // finishing share one path. While an input method is composing, Enter confirms its text
        // and must not end the edit.
        if (event.key === 'Enter' && !isComposing(event.nativeEvent)) event.currentTarget.blur()
      }}
      className="min-h-touch min-w-0 grow field-frame px-2 font-semibold"
    />
  )
}

/** An idea that was typed is kept, also when the list is closed instead of Enter. */
function NewItem({ bucket, takesFocus }: { bucket: BucketId; takesFocus: boolean }) {
  const { t } = useTranslation()
  const { bucketConfig } = useAppContext()
  const { add } = useBucketItems()
  const [title, setTitle] = useState('')
  // Clearing the field readies it for the next item, and keeps a later call by `useBeforeGone`
  // from adding the same one again.
  const addTyped = () => {
    if (title.trim()) add(title.trim(), bucket)
    setTitle('')
  }
  useBeforeGone(addTyped)
  const label = t('bucket.addToList', { list: bucketConfig.headings[bucket] })
  return (
    <form
      className="mt-1 flex"
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        addTyped()
      }}
    >
      <input
        aria-label={label}
        placeholder={label}
        // biome-ignore lint/a11y/noAutofocus: whoever opens the list has an idea to write down
        autoFocus={takesFocus}
        enterKeyHint="done"
        value={title}
        onChange={event => setTitle(event.target.value)}
        className="min-h-touch min-w-0 grow field-frame px-3"
      />
      <IconButton type="submit" label={label} disabled={!title.trim()}>
        <Plus size={20} />
      </IconButton>
    </form>
  )
}
