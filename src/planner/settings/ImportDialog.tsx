/*
 * Asks for consent before a backup is merged: it shows how many tasks, habits, goals and plans the
 * file holds, and hands the same backup to `confirmImport` only when the button is pressed.
 * Showing the dialog changes nothing.
 */
import { Button } from '../../ui/Button'
import { ShellModal } from '../frame/ShellModal'
import type { DialogProps } from '../screen'
import { importCounts } from './importFile'
import { useShellFiles } from './useShellFiles'

export function ImportDialog({ backup }: DialogProps<'import'>) {
  const { confirmImport } = useShellFiles()
  const { tasks, habits, goals, projects } = importCounts(backup)
  return (
    <ShellModal title="确认导入">
      <p>
        文件里有 {tasks} 件待办、{habits} 个习惯、{goals} 个年度目标和 {projects} 个计划。
      </p>
      <p className="mt-2 text-sm text-soft">
        相同编号的记录保留较新版本，新的记录会加入；你的昵称头像不会被别人分享的计划改掉。
      </p>
      <Button look="primary" className="mt-6 w-full" onClick={() => confirmImport(backup)}>
        合并到我的数据
      </Button>
    </ShellModal>
  )
}
