import { type ComponentType, useEffect, useState } from 'react'
import { useAccount } from '../accounts'
import { useKeptFocus } from '../ui/useKeptFocus'
import { BackupNotice } from './frame/BackupNotice'
import { CalmDialogs } from './frame/CalmDialogs'
import { CalmToast } from './frame/CalmToast'
import { PageButtons } from './frame/navigation'
import { Sidebar } from './frame/Sidebar'
import { TopBar } from './frame/TopBar'
import { useUndoKeys } from './frame/useUndoKeys'
import { CalendarPage } from './pages/CalendarPage'
import { JournalTab } from './pages/JournalTab'
import { MePage } from './pages/MePage'
import { MonthPage } from './pages/MonthPage'
import { TodayPage } from './pages/TodayPage'
import { YearPage } from './pages/YearPage'
import { OnboardingDialog } from './profile/OnboardingDialog'
import type { CalmPage } from './screen'
import { CalmProvider, useCalm } from './useCalm'
import { useCalmState } from './useCalmState'

const pages: Record<CalmPage, ComponentType> = {
  today: TodayPage,
  month: MonthPage,
  year: YearPage,
  calendar: CalendarPage,
  journal: JournalTab,
  me: MePage,
}

const body = <HushShellBody />

/** The calm layout: a personal planner of six pages, in Chinese whatever the language. */
export function HushShell() {
  return <CalmProvider value={useCalmState()}>{body}</CalmProvider>
}

function HushShellBody() {
  return (
    <div
      lang="zh-CN"
      className="grid h-[calc(100dvh-env(safe-area-inset-top))] grid-cols-1 grid-rows-[auto_minmax(0,1fr)_auto] desk:grid-cols-[auto_minmax(0,1fr)] desk:grid-rows-[auto_minmax(0,1fr)] text-pretty"
    >
      <Background />
      <Sidebar />
      <TopBar />
      <OpenPage />
      <nav
        aria-label="页面"
        className="grid grid-cols-6 border-t bg-surface pb-[env(safe-area-inset-bottom)] desk:hidden"
      >
        <PageButtons
          look="grid justify-items-center pt-1.5 pb-1 text-xs -outline-offset-2"
          iconLook="rounded-full px-3.5 py-1 transition-colors group-aria-[current=page]:bg-accent-well"
        />
      </nav>
      <CalmDialogs />
      <OnboardingDialog />
      <CalmToast />
      <BackupNotice />
    </div>
  )
}

/** What goes on whichever page is shown. */
function Background() {
  const { showShellToast, openDialog } = useCalm()
  const { notice, conflict, busy } = useAccount()
  useUndoKeys()
  // Whoever signs in here for the first time would miss the account's plans. A question that arises later would jump at
  // somebody who types; while an answer is carried out, a planner begins before its question is gone.
  const [isAsked] = useState(conflict !== null && !busy)
  useEffect(() => {
    if (isAsked) openDialog({ type: 'cloud' })
  }, [isAsked, openDialog])
  useEffect(() => {
    if (notice) showShellToast(notice)
  }, [notice, showShellToast])
  return null
}

/**
 * Each page has an area of its own to scroll in, and begins at its top. Positioned, or what is hidden in it would make the
 * whole window scroll.
 */
function OpenPage() {
  const { page } = useCalm()
  const Page = pages[page]
  return (
    <main key={page} className="relative overflow-y-auto overscroll-contain" {...useKeptFocus()}>
      {page === 'journal' ? (
        <Page />
      ) : (
        <div className="mx-auto grid max-w-5xl grid-cols-1 gap-3 px-4 py-3 desk:gap-4 desk:p-6 lg:px-10">
          <Page />
        </div>
      )}
    </main>
  )
}
