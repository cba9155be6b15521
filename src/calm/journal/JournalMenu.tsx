/*
 * Offers the actions on an entry in a menu, and defines the set of them that the list and the
 * detail page are given too. The menu keeps no state: it calls back with the entry it was given.
 */
import { Ellipsis, Image, Pencil, Pin, PinOff, Trash2 } from 'lucide-react'
import { Menu } from '../../ui/Menu'
import type { JournalEntry } from './journalEntries'

/** What can be done with an entry, in the list and on its own page. */
export interface JournalActions {
  open(entry: JournalEntry): void
  edit(entry: JournalEntry): void
  /**
   * In JournalPage this flips the flag found on the entry passed, so an outdated entry could set
   * it the wrong way.
   */
  turnPin(entry: JournalEntry): void
  turnLike(entry: JournalEntry): void
  /** False when the store refused it. */
  addComment(entry: JournalEntry, text: string): boolean
  saveImage(entry: JournalEntry): void
  /**
   * JournalPage only asks for confirmation here; the deletion follows once that is given.
   */
  remove(entry: JournalEntry): void
}

interface JournalMenuProps {
  entry: JournalEntry
  actions: JournalActions
  /**
   * One flag for the whole page: while any image is being drawn, every card's menu has this action
   * disabled.
   */
  isDrawing: boolean
}

export function JournalMenu({ entry, actions, isDrawing }: JournalMenuProps) {
  return (
    <Menu
      label="更多日记操作"
      listLabel="日记操作"
      icon={<Ellipsis size={20} />}
      items={[
        { label: '编辑内容', icon: <Pencil size={18} />, onSelect: () => actions.edit(entry) },
        {
          label: entry.pinned ? '取消置顶' : '置顶日记',
          icon: entry.pinned ? <PinOff size={18} /> : <Pin size={18} />,
          onSelect: () => actions.turnPin(entry),
        },
        {
          label: '存为图片',
          icon: <Image size={18} />,
          disabled: isDrawing,
          onSelect: () => actions.saveImage(entry),
        },
        { label: '删除日记', icon: <Trash2 size={18} />, danger: true, onSelect: () => actions.remove(entry) },
      ]}
    />
  )
}
