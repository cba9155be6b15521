/*
 * Shows the name and a short description of the app with the update panel below. The release check
 * comes from `useCalm` rather than being started here, so the panel opens with the state that the
 * layout already has, and its backup buttons export the 'backup' file.
 */
import { CalmModal } from '../frame/CalmModal'
import { useCalmFiles } from '../settings/useCalmFiles'
import { useCalm } from '../useCalm'
import { UpdatePanel } from './UpdatePanel'

export function AboutDialog() {
  const { releaseCheck } = useCalm()
  const { exportShellFile } = useCalmFiles()
  return (
    <CalmModal title="关于与更新">
      <div className="grid justify-items-center border-b pb-6 text-center">
        <img src="/hush-icon-silver-v2.png" alt="HUSH 银色日历图标" width={88} height={88} />
        <h3 className="mt-3 font-wordmark text-xl font-medium">HUSH’s Duzaruz</h3>
        <p>由 HUSH 制作 · 按自己的节奏规划</p>
        <p className="mt-3 text-sm text-soft">给今天一点秩序，也给自己一点空间。</p>
        <p className="text-sm text-soft">无广告，按自己的节奏规划。日记默认只保存在你的本机或账户里。</p>
      </div>
      <div className="pt-5">
        <UpdatePanel releaseCheck={releaseCheck} onBackup={() => exportShellFile('backup')} />
      </div>
    </CalmModal>
  )
}
