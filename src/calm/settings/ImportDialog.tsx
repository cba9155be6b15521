import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { Switch } from '../../ui/Switch'
import { CalmModal } from '../frame/CalmModal'
import type { DialogProps } from '../screen'
import { useCalm } from '../useCalm'
import { deletedEntryIds, withEntriesBack } from './deletedEntries'
import { importCounts } from './importFile'
import { useCalmFiles } from './useCalmFiles'

export function ImportDialog({ backup }: DialogProps<'import'>) {
  const { confirmImport } = useCalmFiles()
  const { journalMeta: meta } = useCalm()
  const { dailyNotes: notes } = useAppContext()
  const { notesReader: reader } = useFeatureContext()
  const [deletedIds] = useState(() => deletedEntryIds(backup, { notes, meta, reader }))
  const [bringsBack, setBringsBack] = useState(false)
  const { tasks, habits, goals, projects } = importCounts(backup)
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
      {deletedIds.length > 0 && (
        <div className="mt-3 border-t pt-2">
          <Switch
            label="恢复已删除的日记"
            hint={`文件里有 ${deletedIds.length} 篇日记在这里已被删除。`}
            checked={bringsBack}
            onChange={setBringsBack}
          />
        </div>
      )}
      <Button
        look="primary"
        className="mt-6 w-full"
        onClick={() =>
          confirmImport(bringsBack ? withEntriesBack(backup, deletedIds, { notes, meta, reader }, new Date()) : backup)
        }
      >
        合并到我的数据
      </Button>
    </CalmModal>
  )
}
