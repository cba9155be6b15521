/*
 * Reduces the state of saving and syncing to one dot and one short text beside the page's name.
 * With an account session the state comes from the account, without one from the sync context;
 * changes that are not saved yet outrank both. The button that carries them leads to the user's
 * own page.
 */
import { Palette } from 'lucide-react'
import { useAccount } from '../../accounts'
import { useAppContext, useSyncContext } from '../../core'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { ProfileAvatar } from '../profile/ProfileAvatar'
import { useCalm } from '../useCalm'
import { ClassicLink } from './ClassicLink'
import { labelOf } from './navigation'

/** Says where one is, and how the account stands. */
export function TopBar() {
  const { page, setPage, openDialog, profile } = useCalm()
  const { session, syncStatus, conflict } = useAccount()
  const { hasUnsavedSettings } = useAppContext()
  const { unsavedKeys, cloudSyncError, vaultError, cloudSyncConflict } = useSyncContext()
  const readsChinese = useLanguage().startsWith('zh')
  // Counts with and without a session, as it concerns what this device has not stored yet.
  const isUnsaved = unsavedKeys.length > 0 || hasUnsavedSettings
  // With a session the failure is recognized by the exact status text, so a change of that wording
  // has to be made here, too.
  const hasFailed = session ? syncStatus === '同步失败' : cloudSyncError || vaultError
  const isUndecided = session ? conflict : cloudSyncConflict
  // Shown only without a session. A failure goes before an open conflict: with both, the text
  // tells of the failure.
  const fileState = hasFailed ? '同步失败' : isUndecided ? '等待同步' : '本机保存'
  // The same order as for the text: with unsaved changes and a conflict at once the dot is red,
  // not gold, and it is green only if none of the three holds.
  const dot = isUnsaved || hasFailed ? 'bg-red' : isUndecided ? 'bg-gold' : 'bg-green'
  return (
    <header className="flex items-center gap-1 border-b bg-surface py-1.5 pr-3 pl-4 desk:px-6 lg:pl-10">
      <p className="grow truncate text-sm text-soft">
        <span lang="en" className="font-wordmark font-medium text-ink">
          HUSH’s Duzaruz
        </span>
        {/* A phone's tab bar says it, too, and here stands the link. */}
        <span className={readsChinese ? '' : 'max-desk:hidden'}> / {labelOf(page)}</span>
      </p>
      <ClassicLink />
      <IconButton label="外观设置" title="深色、浅色和跟随系统" onClick={() => openDialog({ type: 'appearance' })}>
        <Palette size={20} />
      </IconButton>
      <button
        type="button"
        onClick={() => setPage('me')}
        className="flex min-h-touch shrink-0 items-center gap-2 rounded-md px-2 text-sm text-soft transition-colors hover:bg-well"
      >
        <span className={`size-2 rounded-full ${dot}`} />
        {/* Beside the link, a phone has no room for words that its reader can't read. */}
        <span className={`${isUnsaved ? 'text-red' : ''} ${readsChinese ? '' : 'max-desk:sr-only'}`}>
          {isUnsaved ? '还没有保存' : session ? syncStatus : fileState}
        </span>
        <ProfileAvatar profile={profile} size="small" />
      </button>
    </header>
  )
}
