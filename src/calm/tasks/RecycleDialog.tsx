/*
 * Shows the recycle bin as a dialog in which each deleted task can be restored by its id, or a
 * notice if there is none. The list comes straight from the app context, so a restored task leaves
 * it with the next render.
 */
import { ArchiveRestore, Trash2 } from 'lucide-react'
import { useAppContext } from '../../core'
import { displayTitle } from '../../lib/titleText'
import { Button } from '../../ui/Button'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { EmptyState } from '../controls/EmptyState'
import { CalmModal } from '../frame/CalmModal'

/**
 * The empty notice has tabIndex -1, so that scripts can focus it once the last row is gone, though
 * the Tab key passes it by.
 */
export function RecycleDialog() {
  const { deletedTasks, undeleteTask } = useAppContext()
  return (
    <CalmModal title="回收站">
      <div {...useKeptFocus<HTMLDivElement>()}>
        {deletedTasks.length === 0 && (
          <div tabIndex={-1} className="outline-none">
            <EmptyState icon={Trash2}>回收站是空的。</EmptyState>
          </div>
        )}
        <ul className="grid grid-cols-1 ruled">
          {deletedTasks.map(entry => (
            <li key={entry.id} data-row className="flex items-center gap-3 py-1.5">
              <span className="line-clamp-3 min-w-0 grow wrap-anywhere">{displayTitle(entry.title)}</span>
              <Button look="text" className="-mr-3 shrink-0 px-3!" onClick={() => undeleteTask(entry.id)}>
                <ArchiveRestore size={18} aria-hidden />
                恢复
              </Button>
            </li>
          ))}
        </ul>
      </div>
    </CalmModal>
  )
}
