/*
 * Offers the commands that export the planner to a file, import one, and go back to the state
 * before an import. An import takes two steps: openImportFile reads the file and opens a dialog
 * with it, and confirmImport writes its content. Writing and taking back both run inside
 * reloadLocal, which is handed the work together with the texts for success and failure. The code
 * for both is fetched on demand, so either command can also end before it has touched anything.
 */
import {
  buildHushBackup,
  fetchImportBackup,
  type HushBackupFile,
  readBeforeImportNote,
  readSyncedSnapshot,
  saveBeforeImport,
  saveStoredDataAsFile,
  useAccount,
} from '../../accounts'
import { fetchTakeBackImport } from '../../backup'
import { useCommands, useFeatureContext, useSyncContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { saveJsonFile } from '../../platform/saveJsonFile'
import { useCalm } from '../useCalm'
import { readImportFile } from './importFile'

const fileNames = { share: '计划', backup: '备份' }
const exportedTexts = { share: '已导出计划，不含日记和个人资料。', backup: '已导出完整备份。' }

/** `isWhole`: whether the user has left nothing of the file out. */
function importedText(news: { addedCount: number; changedCount: number } | null, isWhole: boolean): string {
  // No news means that nothing was new. Whether that is the whole truth depends on isWhole: if the
  // user declined deleted entries, the text must not claim that all is here.
  if (!news) return isWhole ? '文件里的内容这里都已经有了。' : '没有导入新内容，已删除的没有恢复。'
  const { addedCount, changedCount } = news
  // A count of 0 is falsy and drops out: 3 added and 0 changed names only the 3. If both are 0,
  // the short text below is used.
  const parts = [addedCount && `新增 ${addedCount} 条`, changedCount && `更新 ${changedCount} 条`].filter(Boolean)
  return parts.length > 0 ? `已导入：${parts.join('，')}。` : '已导入。'
}

/** How plans leave the planner as a file, and come into it. */
export function useCalmFiles() {
  const { reloadLocal } = useAccount()
  const { saveData } = useSyncContext()
  const { isVisibleForUser, ownedBy } = useFeatureContext()
  const { openDialog, showShellToast } = useCalm()
  return useCommands({
    exportShellFile(kind: HushBackupFile['kind']) {
      const now = new Date()
      try {
        const file = buildHushBackup(
          readSyncedSnapshot(),
          now,
          kind,
          record => isVisibleForUser(record) && ownedBy(record),
        )
        saveJsonFile(`HUSH-${fileNames[kind]}-${toDateKey(now)}.json`, file)
        showShellToast(exportedTexts[kind])
      } catch (error) {
        showShellToast((error as Error).message || '导出暂时失败，请重试。')
      }
    },
    async openImportFile(file: File) {
      // Who presses twice there must not import twice.
      const fetched = fetchImportBackup().catch(() => {})
      try {
        const backup = await readImportFile(file)
        // A failed fetch was caught above and does not keep the dialog from opening. confirmImport
        // fetches again and reports it if that fails, too.
        await fetched
        openDialog({ type: 'import', backup })
      } catch (error) {
        showShellToast((error as Error).message)
      }
    },
    /** Ends the running planner: a new one begins with what has come in. */
    async confirmImport(backup: HushBackupFile, isWhole: boolean) {
      const importBackup = await fetchImportBackup().catch(console.error)
      if (!importBackup) return showShellToast('导入没有完成，什么都没有改变。请重新打开页面再试。')
      reloadLocal(
        () => importedText(importBackup(backup, new Date()), isWhole),
        () => '空间不足或备份无法写入，导入没有完成。可先导出备份再重试。',
      )
    },
    saveBeforeImport() {
      try {
        saveBeforeImport(new Date())
        showShellToast('已存成文件，可以用“导入数据”合并回来。')
      } catch (error) {
        showShellToast((error as Error).message || '导出暂时失败，请重试。')
      }
    },
    async goBackBeforeImport() {
      // Read before the wait, so that it can be compared afterwards. It also tells the direction:
      // if set, the command restores what was taken back before.
      const hasImport = readBeforeImportNote()?.hasImport
      const failureText = hasImport ? '没能恢复撤回的内容，什么都没有改变。' : '没能回到导入之前，什么都没有改变。'
      const takeBackImport = await fetchTakeBackImport().catch(console.error)
      if (!takeBackImport) return showShellToast(failureText)
      // A second press may have waited for the same file.
      if (readBeforeImportNote()?.hasImport !== hasImport) return
      // What the store has refused becomes a file of its own, as the planner goes.
      saveData()
      try {
        // Must succeed before anything is taken back. If it throws, the command ends here with the
        // data as it was.
        saveStoredDataAsFile(new Date())
      } catch (error) {
        return showShellToast((error as Error).message || '现在的内容没能存成文件，什么都没有改变。')
      }
      reloadLocal(
        () => {
          takeBackImport(new Date())
          return hasImport ? '已恢复撤回的内容。' : '已回到导入之前。'
        },
        () => failureText,
      )
    },
  })
}
