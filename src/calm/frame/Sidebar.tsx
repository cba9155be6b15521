/*
 * Lays out the column with the mark, the page buttons, the user's quote and the profile button.
 * The mark and the profile button change pages through the same opener that the page buttons use,
 * so all of them follow its rules for the inbox and the selected day. The column is hidden by
 * style alone on narrow screens: it is still rendered there, and its hooks run.
 */
import { useAccount } from '../../accounts'
import { ProfileAvatar } from '../profile/ProfileAvatar'
import { useCalm } from '../useCalm'
import { PageButtons, usePageOpener } from './navigation'

/** On wide screens everything that leads somewhere stands here. */
export function Sidebar() {
  const { profile, displayName, quote } = useCalm()
  // The session decides the line under the name: with one it is the sync status, without one a
  // fixed text for use on this device alone.
  const { session, syncStatus } = useAccount()
  const openPage = usePageOpener()
  return (
    <aside className="row-span-2 flex w-42 flex-col gap-8 overflow-y-auto border-r bg-surface px-3 py-6 max-desk:hidden lg:w-60 lg:px-4">
      <div className="px-2">
        <a
          href="/"
          onClick={event => {
            // Keeps the browser from loading the address anew; the page changes within the running
            // application.
            event.preventDefault()
            openPage('today')
          }}
          className="flex items-center gap-3 rounded-md"
        >
          <img src="/icon-192.png" alt="" width={44} height={44} />
          <span lang="en" className="font-wordmark leading-tight">
            <b className="block text-lg font-bold italic">HUSH’s</b>
            <span className="block text-xs font-medium tracking-widest">DUZARUZ</span>
          </span>
        </a>
        <p className="mt-4 text-sm text-soft">给今天一点秩序</p>
      </div>
      <nav aria-label="页面" className="grid gap-1">
        <PageButtons look="flex items-center gap-3 px-3 text-left hover:bg-well aria-[current=page]:bg-accent-well" />
      </nav>
      <div className="mt-auto grid gap-4">
        <p className="line-clamp-4 px-2 text-sm wrap-anywhere text-soft">{quote}</p>
        <button
          type="button"
          onClick={() => openPage('me')}
          className="flex items-center gap-3 rounded-md p-2 text-left transition-colors hover:bg-well"
        >
          <ProfileAvatar profile={profile} />
          <span className="grid min-w-0">
            <span className="truncate font-medium">{displayName}</span>
            <span className="truncate text-sm text-soft">{session ? syncStatus : '本机体验'}</span>
          </span>
        </button>
      </div>
    </aside>
  )
}
