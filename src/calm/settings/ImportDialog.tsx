/*
 * Confirms an import and lets the user bring back plans and journal entries that the file holds
 * but that were deleted here. Deleted records are looked up twice: on opening, for the counts and
 * switches, and again on confirming, for the import itself. Plans are worked into the file first,
 * then the entries on top, and `confirmImport` gets the result.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { Switch } from '../../ui/Switch'
import { CalmModal } from '../frame/CalmModal'
import type { DialogProps } from '../screen'
import { useCalm } from '../useCalm'
import { deletedEntryIds, withEntriesBack } from './deletedEntries'
import { deletedPlans, withDeletedPlans } from './deletedPlans'
import { importCounts } from './importFile'
import { useCalmFiles } from './useCalmFiles'

export function ImportDialog({ backup }: DialogProps<'import'>) {
  const { confirmImport } = useCalmFiles()
  const { journalMeta: meta } = useCalm()
  const { dailyNotes: notes } = useAppContext()
  const { notesReader: reader, isVisibleForUser, ownedBy } = useFeatureContext()
  const findEntries = () => deletedEntryIds(backup, { notes, meta, reader })
  const findPlans = () => deletedPlans(backup, plan => isVisibleForUser(plan) && ownedBy(plan), new Date())
  // Passed as an initialiser, so the lookup runs once and the numbers on screen stay put while the
  // dialog is open.
  const [deletedIds] = useState(findEntries)
  const [plans] = useState(findPlans)
  const [bringsEntries, setBringsEntries] = useState(false)
  const [bringsPlans, setBringsPlans] = useState(false)
  const [isImporting, setImporting] = useState(false)
  // Only truthy values count; a plan found with a falsy one is not offered.
  const planCount = [...plans.values()].filter(Boolean).length
  const { tasks, habits, goals, projects } = importCounts(backup)

  /** Once: the second import would keep the first one's result as its copy. */
  async function confirm() {
    setImporting(true)
    const now = new Date()
    // What another window has brought back and changed since is no longer the file's.
    const file = withDeletedPlans(backup, findPlans(), bringsPlans, now)
    // True when no deleted record from the file is left behind. With two deleted entries and their
    // switch off it is false; with nothing deleted it is true without any switch.
    const isWhole = (bringsEntries || deletedIds.length === 0) && (bringsPlans || planCount === 0)
    // Entries go into `file`, not `backup`, or the choice about the plans would be lost.
    await confirmImport(
      bringsEntries ? withEntriesBack(file, findEntries(), { notes, meta, reader }, now) : file,
      isWhole,
    )
    setImporting(false)
  }
  return (
    <CalmModal title="确认导入">
      <p>
        文件里有 {tasks} 件待办、{habits} 个习惯、{goals} 个年度目标和 {projects} 个计划。
      </p>
      <p className="mt-2 text-sm text-soft">
        相同编号的记录保留较新版本，新的记录会加入；你的昵称头像不会被别人分享的计划改掉。
      </p>
      {backup.leftOutCount > 0 && (
        <p className="mt-2 font-medium">有 {backup.leftOutCount} 条记录无法识别，不会导入，仍保留在文件里。</p>
      )}
      {planCount > 0 && (
        <div className="mt-3 border-t pt-2">
          <Switch
            label="恢复已删除的计划"
            hint={`文件里有 ${planCount} 条待办、习惯、目标或计划在这里已被删除。`}
            checked={bringsPlans}
            onChange={setBringsPlans}
          />
        </div>
      )}
      {deletedIds.length > 0 && (
        <div className="mt-3 border-t pt-2">
          <Switch
            label="恢复已删除的日记"
            hint={`文件里有 ${deletedIds.length} 篇日记在这里已被删除。`}
            checked={bringsEntries}
            onChange={setBringsEntries}
          />
        </div>
      )}
      <Button look="primary" className="mt-6 w-full" aria-disabled={isImporting} onClick={confirm}>
        合并到我的数据
      </Button>
    </CalmModal>
  )
}
