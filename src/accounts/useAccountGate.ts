import { useEffect, useEffectEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { holdReload } from '../core'
import { observeOtherWindows } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { Account } from './AccountContext'
import type { AccountScreenProps } from './AccountScreen'
import { accountErrorText } from './accountErrors'
import { type AccountMode, submitAccountForm } from './accountForm'
import { createAccountSync } from './accountSync'
import { hostedClient as client, createSnapshotRows } from './hostedClient'
import { type MailLink, readMailLink, takeMailLink } from './mailLink'
import { pageParts } from './pageParts'
import { quietStore } from './syncedKeys'
import { type AccountEnding, idleSyncView, type SyncView } from './syncParts'
import { guestKey, isGuest, readOwner } from './syncState'
import { usePlannerMount } from './usePlannerMount'
import { useSession } from './useSession'

/** Who uses this device, and what the account's screens need. */
export function useAccountGate(endings: AccountEnding[]) {
  const [view, setView] = useState<SyncView>(() => ({ ...idleSyncView, guest: isGuest(quietStore) }))
  const [mode, setMode] = useState<AccountMode>('login')
  /** Set while the user is asked about leaving with unsynced work. */
  const [answerLeaving, setAnswerLeaving] = useState<((agrees: boolean) => void) | null>(null)
  const [show] = useState(() => (change: Partial<SyncView>) => setView(known => ({ ...known, ...change })))

  const { isMounted, notice, setNotice, remount } = usePlannerMount()
  const [sync] = useState(() =>
    createAccountSync({ ...pageParts, rows: createSnapshotRows(client), endings, remount, show }),
  )
  const { session, changeSession, followOthers } = useSession({
    client,
    isPlannerOpen: view.hydrated || view.guest,
    onError: error => show({ message: accountErrorText(error) }),
  })
  const accountId = session?.user.id

  const leaveWithOthers = useEffectEvent(() => {
    followOthers()
    turnTo('login')
  })
  useEffect(() => {
    if (!isTrayWindow()) return sync.start(() => leaveWithOthers())
  }, [sync])

  useEffect(() => {
    if (isTrayWindow()) {
      // The main window signs in and syncs. The tray shows what has been opened there.
      const follow = () => show({ guest: isGuest(quietStore), hydrated: readOwner(quietStore) === accountId })
      follow()
      return observeOtherWindows(follow)
    }
    if (!accountId) return
    sync.open(accountId)
    return sync.close
  }, [sync, show, accountId])

  // An open planner goes on without its account; one that begins anew stays closed.
  const isHeldOpen = view.hydrated && view.isOutOfReach
  useEffect(() => (isHeldOpen ? holdReload(false) : undefined), [isHeldOpen])

  const [link, setLink] = useState<MailLink | null>(null)
  useEffect(() => {
    const read = () => readMailLink().then(found => found && setLink(found), console.error)
    /** Pasted into the address of an open page, a link loads nothing. */
    function takeAndRead() {
      takeMailLink()
      read()
    }
    read()
    window.addEventListener('hashchange', takeAndRead)
    return () => window.removeEventListener('hashchange', takeAndRead)
  }, [])

  async function answerLink(agrees: boolean) {
    setLink(null)
    if (!link || 'failure' in link) return
    if (!agrees) return void (await link.decline())
    const next = await link.accept()
    // Only here: the form that another window shows stays.
    if (link.isRecovery) turnTo('update')
    changeSession(next)
  }

  async function submit(form: FormData) {
    if (!client) return
    show({ busy: true, message: '' })
    const { mode: next = mode, ...outcome } = await submitAccountForm(form, mode, client.auth)
    setMode(next)
    show({ ...outcome, busy: false })
  }

  function turnTo(next: AccountMode) {
    setMode(next)
    show({ message: '' })
  }

  /** The user reads what went wrong, wherever they are. */
  async function tellFailure(action: () => unknown) {
    setNotice('')
    try {
      await action()
    } catch (error) {
      const message = accountErrorText(error)
      show({ message })
      setNotice(message)
    }
  }

  const askToLeave = () =>
    new Promise<boolean>(resolve => {
      setAnswerLeaving(() => (agrees: boolean) => {
        setAnswerLeaving(null)
        resolve(agrees)
      })
    })

  async function endServiceSession() {
    const answer = session && (await client?.auth.signOut({ scope: 'local' }))
    if (answer?.error) throw answer.error
  }

  async function signOut() {
    if (!(await sync.signOut(askToLeave, endServiceSession))) return
    changeSession(null)
    turnTo('login')
  }

  /** False when it can't be stored: the user then reads what to do. */
  function becomeGuest(store: () => void): boolean {
    try {
      store()
      return true
    } catch {
      // Pressed once more, it is said once more, and comes into sight.
      flushSync(() => show({ message: '' }))
      show({ message: '浏览器没有为此页面保存任何内容。请先在浏览器设置中允许网站数据，再试一次。' })
      return false
    }
  }

  function reloadLocal(step: () => unknown, failureText: (error: unknown) => string) {
    try {
      let news: unknown
      sync.replaceStoredData(() => {
        news = step()
      })
      if (typeof news === 'string') setNotice(news)
    } catch (error) {
      console.error('Error replacing stored data:', error)
      setNotice(failureText(error))
    }
  }

  const { hydrated: isHydrated, ...shown } = view
  const cloudConfigured = client !== null
  const account: Account = {
    ...shown,
    session: session ?? null,
    cloudConfigured,
    notice,
    signOut: () => tellFailure(signOut),
    resolveConflict: sync.resolveConflict,
    exportLocalBackup: () => tellFailure(sync.exportLocalBackup),
    // Asks the account also when there is nothing to send: a failed pull must not pass for a success.
    retrySync: sync.pull,
    reloadLocal,
  }
  const screen: AccountScreenProps = {
    mode,
    cloudConfigured,
    busy: view.busy,
    message: view.message,
    onTurn: turnTo,
    onSubmit: submit,
    onGuest: () => becomeGuest(sync.openAsGuest),
    // The planner of this page would only flash up before the other layout's.
    onLeaveAsGuest: () => becomeGuest(() => quietStore.write(guestKey, 'true')),
  }
  return {
    account,
    screen,
    isChecking: session === undefined,
    isHydrated,
    isMounted,
    answerLeaving,
    link,
    answerLink: (agrees: boolean) => tellFailure(() => answerLink(agrees)),
  }
}
