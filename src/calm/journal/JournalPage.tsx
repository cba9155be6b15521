/*
 * Switches between the list of entries and a single one, with the editor and the delete question
 * laid over either. The entries belong to the caller; kept here are the filter, the open dialogs
 * and the drawing flag. A change goes out through a callback that answers whether the store took
 * it, `checked` turns a refusal into a notice, and the changed entries come back as props.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import type { HushProfile } from '../../accounts'
import { useCommands } from '../../core'
import { stampAfter } from '../../lib/mergeStamp'
import type { JournalMetaRecord } from '../calmRecords'
import { ConfirmDialog } from '../controls/ConfirmDialog'
import { notSavedText } from '../useStoredState'
import { JournalDetail } from './JournalDetail'
import { JournalEditor } from './JournalEditor'
import { allEntries, JournalList } from './JournalList'
import type { JournalActions } from './JournalMenu'
import type { JournalEntry } from './journalEntries'
import { exportJournalImage } from './journalImage'
import type { JournalDraft } from './noteChanges'

interface JournalPageProps {
  entries: JournalEntry[]
  profile: HushProfile
  dark: boolean
  selectedId: string | null
  onSelect(id: string | null): void
  /** The id of the saved entry; null when the store refused it. */
  onSave(draft: JournalDraft): string | null
  /** These two answer false when the store refused the change. */
  onPatch(id: string, fields: JournalMetaRecord): boolean
  onDelete(entry: JournalEntry): boolean
  /** With `undoes` it offers to take the step back. */
  notify(text: string, undoes?: boolean): void
}

export function JournalPage(props: JournalPageProps) {
  const { entries, profile, dark, selectedId, onSelect, onSave, onPatch, onDelete, notify } = props
  // Held here rather than in the list, which is unmounted while an entry is open, so the search
  // and the number of cards drawn survive a visit to an entry.
  const [filter, setFilter] = useState(allEntries)
  /** Without an entry it writes a new one. */
  const [editor, setEditor] = useState<{ entry?: JournalEntry } | null>(null)
  // The entry that the confirm dialog asks about. `actions.remove` only sets this; `remove` below
  // does the deleting.
  const [deletedEntry, setDeletedEntry] = useState<JournalEntry | null>(null)
  const [isDrawing, setDrawing] = useState(false)
  // Looked up at each render, so the detail page follows changes. An id that is not among the
  // entries shows the list.
  const selected = entries.find(entry => entry.id === selectedId)

  /** Tells of a change that the store has refused. */
  const checked = (isKept: boolean) => {
    if (!isKept) notify(notSavedText)
    return isKept
  }
  const patch = (entry: JournalEntry, fields: JournalMetaRecord) =>
    checked(onPatch(entry.id, { ...fields, updatedAt: stampAfter(new Date(), entry.updatedAt) }))

  const actions: JournalActions = useCommands({
    open: (entry: JournalEntry) => onSelect(entry.id),
    edit: (entry: JournalEntry) => setEditor({ entry }),
    turnPin: (entry: JournalEntry) => patch(entry, { pinned: !entry.pinned }),
    turnLike: (entry: JournalEntry) => patch(entry, { liked: !entry.liked }),
    addComment(entry: JournalEntry, text: string) {
      const id = crypto.randomUUID()
      const comment = { id, text, createdAt: new Date().toISOString() }
      // The patch carries the whole set of notes with the new one added, so `entry` has to be up
      // to date: a note it lacks would be lacking in the patch too.
      return patch(entry, { comments: { ...entry.comments, [id]: comment } })
    },
    async saveImage(entry: JournalEntry) {
      // Cleared in `finally`, so that a failed export does not leave the menu item disabled.
      setDrawing(true)
      try {
        await exportJournalImage(entry, profile, dark)
        notify('日记图片已生成，请在保存或分享窗口中选择位置。')
      } catch (error) {
        notify((error as Error).message || '图片导出失败，请重试。')
      } finally {
        setDrawing(false)
      }
    },
    remove: setDeletedEntry,
  })

  const save = (draft: JournalDraft) => {
    const id = onSave(draft)
    // A refusal has to leave before the editor is closed, as closing would unmount the form with
    // the unsaved text.
    if (!checked(id !== null)) return false
    setEditor(null)
    // Back in the list, a new entry has to be there.
    if (!draft.id) setFilter(allEntries)
    onSelect(id)
    notify('日记已保存。')
    return true
  }
  // The step back to the list waits for the store's answer, so a refused deletion leaves an open
  // entry open.
  const remove = (entry: JournalEntry) => {
    if (!checked(onDelete(entry))) return
    onSelect(null)
    notify('日记已删除。', true)
  }

  // The editor gets its entry twice: as captured on opening, and as now found in `entries`, which
  // is undefined for a new or deleted one. The `key` gives each entry a detail page of its own, so
  // local state does not pass from one to the next.
  return (
    <section
      aria-label="日记"
      className={`${dark ? 'dark' : 'light'} min-h-full bg-ground px-4 py-4 text-ink desk:p-6 lg:py-8`}
      ref={useFollowingFocus(selected?.id)}
    >
      <div className="mx-auto grid max-w-2xl grid-cols-1 gap-4">
        {selected ? (
          <JournalDetail
            key={selected.id}
            entry={selected}
            profile={profile}
            actions={actions}
            isDrawing={isDrawing}
            onBack={() => onSelect(null)}
          />
        ) : (
          <JournalList
            entries={entries}
            profile={profile}
            filter={filter}
            setFilter={setFilter}
            actions={actions}
            isDrawing={isDrawing}
            onWrite={() => setEditor({})}
          />
        )}
      </div>
      {editor && (
        <JournalEditor
          entry={editor.entry}
          current={entries.find(entry => entry.id === editor.entry?.id)}
          onSave={save}
          onClose={() => setEditor(null)}
          notify={notify}
        />
      )}
      {deletedEntry && (
        <ConfirmDialog
          title="删除日记"
          question="删除这篇日记？删除会同步到你的账户。建议先导出备份。"
          onConfirm={() => remove(deletedEntry)}
          onClose={() => setDeletedEntry(null)}
        />
      )}
    </section>
  )
}

/** An entry opens at its heading; back in the list, one stands at its card again. Answers a ref for the page. */
function useFollowingFocus(openId: string | undefined) {
  const page = useRef<HTMLElement>(null)
  // Starts out equal to `openId`, so the first render moves no focus.
  const lastId = useRef(openId)
  // A layout effect runs when the new view is in the document but not yet painted, so the card or
  // heading can already be found.
  useLayoutEffect(() => {
    if (openId === lastId.current) return
    const find = (selector: string) => page.current?.querySelector<HTMLElement>(selector)
    // Opening entry:2 from the list, the last id is undefined, no card matches and the heading is
    // taken. On the way back the card of entry:2 is there again and its first button is taken; if
    // it was deleted or filtered out, the heading is.
    const target = find(`[data-entry="${CSS.escape(lastId.current ?? '')}"] button`) ?? find('h1')
    // Noted only after the search above, which needs the id just left.
    lastId.current = openId
    // Focusing would scroll by itself; that is held back because the next line centres the target.
    target?.focus({ preventScroll: true })
    target?.scrollIntoView({ block: 'center' })
  }, [openId])
  return page
}
