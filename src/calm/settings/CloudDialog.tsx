/*
 * Shows how syncing stands and offers the action that fits: a choice in a conflict, a retry with a
 * session, otherwise the way to sign in. Without a session, `OwnPlaces` adds the user's own file
 * and server where they are set up. The account hook feeds the main part and the sync context
 * feeds `OwnPlaces`. Only small flags are kept here, for a finished retry and an open question.
 */
import { useState } from 'react'
import { useAccount } from '../../accounts'
import { languageDisplayName, useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { useLanguage } from '../../ui/useLanguage'
import { ConfirmDialog } from '../controls/ConfirmDialog'
import { CalmModal } from '../frame/CalmModal'
import { useCalm } from '../useCalm'

/** How the account stands. A conflict between two devices is settled here. */
export function CloudDialog() {
  const { session, syncStatus, message, conflict, cloudConfigured, retrySync, signOut } = useAccount()
  /** The answer to a press while all is in step already: nothing else would change on the screen. */
  const [isChecked, setChecked] = useState(false)
  // Clearing the flag first makes the note vanish and come back on a second press. The note also
  // needs the status to read as synced, so a retry that ends in another status doesn't claim
  // success.
  async function retry() {
    setChecked(false)
    await retrySync()
    setChecked(true)
  }
  // The conflict is tested before the session, so the plain retry is not offered while two
  // versions wait for a decision. Without a session, `signOut` is what leads to the sign-in.
  return (
    <CalmModal title="账户与同步">
      <div className="grid grid-cols-1 gap-4">
        <div className="rounded-md bg-well px-4 py-3">
          <p className="wrap-anywhere">{session ? session.user.email : '当前处于本机体验。'}</p>
          <p role="status" className="text-sm text-soft">
            {syncStatus}
            {isChecked && syncStatus === '已同步' && ' · 刚刚核对过'}
          </p>
        </div>
        <p role="alert" className="font-medium wrap-anywhere empty:hidden">
          {message}
        </p>
        {conflict ? (
          <ConflictChoice />
        ) : session ? (
          <Button onClick={retry}>立即重试同步</Button>
        ) : (
          <>
            <p>
              {cloudConfigured
                ? '登录后可从账户取回计划。'
                : '你的计划可以先在本机使用和导出备份；云端账户准备好后再连接。'}
            </p>
            <Button look="primary" onClick={signOut}>
              前往登录 / 注册
            </Button>
          </>
        )}
        {!session && <OwnPlaces />}
        <ClassicLink />
      </div>
    </CalmModal>
  )
}

/** How the plans stand with the user's own file and server. Both are set up in the classic layout. */
function OwnPlaces() {
  const sync = useSyncContext()
  const { openDialog } = useCalm()
  // A missing configuration counts as no file, just like a disabled one.
  const hasFile = sync.cloudSyncConfig?.enabled === true
  // With neither place set up the whole section goes, including its button to the backups.
  if (!hasFile && !sync.vaultEnabled) return null
  // File and server are tested one by one, so either can appear alone with its own status and
  // button.
  return (
    <section className="grid grid-cols-1 gap-3 border-t pt-4">
      {hasFile && (
        <OwnPlace
          name="服务器上的计划文件"
          status={sync.cloudSyncStatus}
          error={sync.cloudSyncError}
          state={sync.cloudSyncConflict ? '等待你选择保留哪些计划' : '已同步'}
        />
      )}
      {hasFile && <Button onClick={sync.cloudSyncNow}>立即同步文件</Button>}
      {sync.vaultEnabled && (
        <OwnPlace name="同步服务器" status={sync.vaultStatus} error={sync.vaultError} state="已同步" />
      )}
      {sync.vaultEnabled && <Button onClick={sync.vaultSyncNow}>立即与服务器同步</Button>}
      <Button onClick={() => openDialog({ type: 'backups' })}>查看本机备份</Button>
    </section>
  )
}

/** With the name of the language that the classic layout speaks, for whoever doesn't read this one. */
function ClassicLink() {
  const language = useLanguage()
  // A plain link, so the page loads anew with the layout in its address. For "en" the language's
  // name follows in brackets, marked with `lang` so that screen readers pronounce it properly;
  // "zh-TW" gets no addition.
  return (
    <a href="/?layout=classic" className="justify-self-start text-sm text-accent underline">
      在经典布局中修改同步设置
      {!language.startsWith('zh') && <span lang={language}> ({languageDisplayName(language)})</span>}
    </a>
  )
}

interface OwnPlaceProps {
  name: string
  status: string
  error: string | null
  state: string
}

/**
 * The order matters: a running transfer hides an earlier failure in the first line, though the
 * error's own text stays below. `state` shows only when there is neither, so the file's conflict
 * text gives way to both.
 */
const OwnPlace = ({ name, status, error, state }: OwnPlaceProps) => (
  <div role="status">
    <p>
      {name}：{status === 'downloading' || status === 'uploading' ? '同步中…' : error ? '同步失败' : state}
    </p>
    {error && (
      <p lang="en" className="text-sm text-red">
        {error}
      </p>
    )}
  </div>
)

/**
 * Merging starts at once, as it keeps records from both sides. Taking the cloud version replaces
 * what is on this device, so it asks first. The export stands above both, to be used before
 * either.
 */
function ConflictChoice() {
  const { busy, exportLocalBackup, resolveConflict } = useAccount()
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <p>另一台设备也修改了计划，本机未同步的内容仍保留着。先导出备份，再选择如何处理。</p>
      <Button onClick={exportLocalBackup}>导出本机未同步备份</Button>
      <div className="grid grid-cols-1 gap-1">
        <Button look="primary" aria-disabled={busy} onClick={() => resolveConflict('merge')}>
          合并两边的计划
        </Button>
        <p className="text-sm text-soft">不同编号的记录都会保留；相同记录保留较新的版本。</p>
      </div>
      <Button look="danger" aria-disabled={busy} onClick={() => setAsking(true)}>
        使用云端版本
      </Button>
      {isAsking && (
        <ConfirmDialog
          title="使用云端版本"
          question="将使用云端版本替换本机内容。应用会先保存一份本机备份，确定继续吗？"
          onConfirm={() => resolveConflict('cloud')}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}
