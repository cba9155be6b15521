/*
 * Draws one idea of the bucket list as a row: a grip, a checkbox, the title as a button and a
 * menu. The row keeps no state. Presses go out through useBucketItems or the app context, and the
 * row changes once it is drawn again with a new item. Whether it can be dragged is up to the
 * parent, which hands over the drag and the row's place in it.
 */
import {
  ArrowLeftRight,
  CalendarClock,
  EllipsisVertical,
  GripVertical,
  Inbox,
  ListChecks,
  NotebookText,
  Trash2,
} from 'lucide-react'
import { useAppContext } from '../../core'
import type { useRowDrag } from '../../editing'
import { plainTitle } from '../../lib/titleText'
import { hasNotesContent, onlySubtasks, type Task } from '../../tasks'
import { Menu } from '../../ui/Menu'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { useBucketItems } from './useBucketItems'

interface BucketItemProps {
  item: Task
  /** The name of the other list. */
  otherList: string
  /** Only open items are dragged. */
  drag?: { place: number; rows: ReturnType<typeof useRowDrag> }
}

/**
 * Without a drag, the spreads below add nothing, yet the grip's box keeps its width, so the
 * checkboxes of open and completed rows stay in line.
 */
export function BucketItem({ item, otherList, drag }: BucketItemProps) {
  const { t } = useTranslation()
  const { openMobileEditTask, scheduleTaskAtNextSlot, moveToRecycleBin } = useAppContext()
  const { toggle, sendToInbox, moveToOtherList } = useBucketItems()
  const { id, title, completed } = item
  // The checkbox and the menu need a name in plain text, as neither can take what TitleText draws.
  const name = plainTitle(title)
  const remove = { label: t('bucket.delete'), Icon: Trash2, danger: true, onSelect: () => moveToRecycleBin(id) }
  // A completed item can just be deleted here. Unticking it makes it open again and brings back
  // the other three actions.
  const actions = completed
    ? [remove]
    : [
        { label: t('bucket.sendToInbox'), Icon: Inbox, onSelect: () => sendToInbox(item) },
        { label: t('bucket.scheduleNextSlot'), Icon: CalendarClock, onSelect: () => scheduleTaskAtNextSlot(id) },
        {
          label: t('bucket.moveToList', { list: otherList }),
          Icon: ArrowLeftRight,
          // The heading in the label is for reading. Where the item goes follows from its own
          // bucketId, in inOtherList.
          onSelect: () => moveToOtherList(item),
        },
        remove,
      ]
  // This chooses the icon, while hasNotesContent below decides whether one is drawn.
  const NotesIcon = onlySubtasks(item) ? ListChecks : NotebookText
  return (
    <li
      data-task-id={id}
      {...drag?.rows.rowProps(drag.place)}
      className={`group flex items-start rounded-md select-none hover:bg-well ${drag ? drag.rows.lookOf(drag.place) : ''}`}
    >
      <span
        {...drag?.rows.gripProps(drag.place)}
        className={`grid h-touch w-6 shrink-0 place-items-center ${drag ? 'cursor-grab touch-none' : ''}`}
      >
        {drag && <GripVertical size={16} className="text-soft" />}
      </span>
      <label className="grid size-touch shrink-0 cursor-pointer place-items-center">
        <input
          type="checkbox"
          aria-label={name}
          checked={Boolean(completed)}
          onChange={() => toggle(item)}
          className="size-5 accent-accent"
        />
      </label>
      <button
        type="button"
        data-opens-task
        onClick={() => openMobileEditTask(item, true)}
        className={`min-h-touch min-w-0 grow py-2 text-left wrap-anywhere ${completed ? 'text-soft line-through' : ''}`}
      >
        <TitleText title={title} tags="hidden" />
        {hasNotesContent(item) && <NotesIcon size={14} className="ml-1.5 inline text-soft" />}
      </button>
      <span className="pointer-fine:opacity-0 pointer-fine:group-hover:opacity-100 pointer-fine:focus-within:opacity-100">
        <Menu
          label={`${t('common.showActions')}${t('common.colon')}${name}`}
          icon={<EllipsisVertical size={18} />}
          items={actions.map(({ Icon, ...action }) => ({ ...action, icon: <Icon size={18} className="shrink-0" /> }))}
        />
      </span>
    </li>
  )
}
