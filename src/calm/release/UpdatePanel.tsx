/*
 * Shows the installed version, a button that checks for updates, and the new release if the last
 * check found one. All state comes from the `releaseCheck` that is passed in, so the panel keeps
 * none of its own. It downloads nothing itself: `NewRelease` offers a backup first, then a link,
 * and shows the checksum for comparing by hand.
 */
import { Button, buttonLook } from '../../ui/Button'
import { packageKind, type ReleaseManifest } from './releaseFeed'
import type { useReleaseCheck } from './useReleaseCheck'

/**
 * The space before Windows is meant: the name follows Chinese text directly in the sentence below.
 */
const buildNames = { windows: ' Windows', android: '安卓', web: '网页' }

interface UpdatePanelProps {
  /** The check that the calm layout has made at its start, whose result its banner has already shown. */
  releaseCheck: ReturnType<typeof useReleaseCheck>
  onBackup(): void
}

export function UpdatePanel({ releaseCheck, onBackup }: UpdatePanelProps) {
  const { info, busy, message, result, check } = releaseCheck
  // The texts for all platforms are built and one is picked by `info.platform`. On Android any
  // channel but 'preview' is shown as the stable one.
  const hints = {
    windows: '电脑版本使用 EXE 覆盖安装。不会在后台自行下载或安装。',
    android: `安装渠道：${info.channel === 'preview' ? '测试版' : '正式版'} · 版本编号 ${info.versionCode}`,
    web: '网页与安装包分别更新。',
  }
  // The button is marked with `aria-disabled` instead of `disabled`, so it can keep the focus
  // during a check. The status paragraph is rendered even without a message, because screen
  // readers announce changes within a live region more reliably than a region that has just
  // appeared.
  return (
    <section className="grid gap-4">
      <div>
        <h3 className="font-semibold">版本与更新</h3>
        <p>
          当前{buildNames[info.platform]}版本：{info.versionName}
        </p>
        <p className="text-sm text-soft">{hints[info.platform]}</p>
      </div>
      <div className="grid">
        <Button aria-disabled={busy} onClick={() => check()}>
          {busy ? '正在检查…' : '检查更新'}
        </Button>
        <p role="status" className="text-sm not-empty:mt-3">
          {message}
        </p>
      </div>
      {result?.newer && <NewRelease release={result.release} kind={packageKind(info)} onBackup={onBackup} />}
      <div className="border-t pt-4">
        <p className="text-sm text-soft">
          只有发布源已上传新版安装包和清单，才会显示新版本。网络失败不代表已经是最新版。
        </p>
        <Button look="text" className="-ml-4" onClick={onBackup}>
          导出数据备份
        </Button>
      </div>
    </section>
  )
}

interface NewReleaseProps {
  release: ReleaseManifest
  kind: string
  onBackup(): void
}

function NewRelease({ release, kind, onBackup }: NewReleaseProps) {
  // The size is divided by 1024 * 1024, so 262,144,000 bytes read as 250.0 MB. The notes are
  // rendered as plain text, with their line breaks kept by `whitespace-pre-line`.
  return (
    <div className="grid gap-3 rounded-lg bg-accent-well p-4">
      <h4 className="text-lg font-semibold">{release.versionName}</h4>
      <p className="whitespace-pre-line wrap-anywhere">{release.notes}</p>
      <p className="text-sm text-soft">安装包 {(release.sizeBytes / 1_048_576).toFixed(1)} MB</p>
      <Button onClick={onBackup}>更新前导出备份</Button>
      <a href={release.downloadUrl} target="_blank" rel="noopener noreferrer" className={buttonLook('primary')}>
        前往下载新版 {kind}
      </a>
      <p className="text-sm text-soft">
        下载后由系统确认安装。不要先卸载；签名或包名不一致时请停止安装。网站更新不会自动替换安装版。
      </p>
      <details className="text-sm">
        <summary className="min-h-touch cursor-pointer py-2.5">安装包 SHA-256（手动校验）</summary>
        <code className="break-all">{release.sha256}</code>
      </details>
    </div>
  )
}
