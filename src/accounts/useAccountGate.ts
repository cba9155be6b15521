import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { cancelWriteTicket, observeOtherWindows } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { Account } from './AccountContext'
import type { AccountScreenProps } from './AccountScreen'
import { accountErrorText } from './accountErrors'
import { type AccountMode, submitAccountForm } from './accountForm'
import { createAccountSync } from './accountSync'
import { hostedClient as client, createSnapshotRows } from './hostedClient'
import { pageParts } from './pageParts'
import { quietStore } from './syncedKeys'
import { idleSyncView, type SyncView } from './syncParts'
import { isGuest, readOwner } from './syncState'
import { useSession } from './useSession'

const leaveQuestion = '还有未同步的内容。确定会先下载一份本机备份再退出；取消会留在当前页面。'

/** Who uses this device, and what the account's screens need. */
export function useAccountGate() {
  const [view, setView] = useState<SyncView>(() => ({ ...idleSyncView, guest: isGuest(quietStore) }))
  const [mode, setMode] = useState<AccountMode>('login')
  const [notice, setNotice] = useState('')
  /** The planner is away while the data under it is replaced. */
  const [isReplacing, setIsReplacing] = useState(false)
  const [show] = useState(() => (change: Partial<SyncView>) => setView(known => ({ ...known, ...change })))

  const [sync] = useState(() => {
    function remount(step: () => void) {
      flushSync(() => setIsReplacing(true))
      cancelWriteTicket()
      try {
        step()
      } finally {
        flushSync(() => {
          setNotice('')
          setIsReplacing(false)
        })
      }
    }
    return createAccountSync({ ...pageParts, rows: createSnapshotRows(client), remount, show })
  })

  const { session, endSession } = useSession({
    client,
    isPlannerOpen: view.hydrated || view.guest,
    onRecovery: () => setMode('update'),
    onError: error => show({ message: accountErrorText(error) }),
  })
  const accountId = session?.user.id

  useEffect(() => {
    if (!isTrayWindow()) return sync.start()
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

  /** The user reads what went wrong. */
  async function tellFailure(action: () => unknown) {
    try {
      await action()
    } catch (error) {
      show({ message: accountErrorText(error) })
    }
  }

  async function endServiceSession() {
    const answer = session && (await client?.auth.signOut({ scope: 'local' }))
    if (answer?.error) throw answer.error
  }

  async function signOut() {
    if (!(await sync.signOut(() => confirm(leaveQuestion), endServiceSession))) return
    endSession()
    turnTo('login')
  }

  function reloadLocal(step: () => void, failureText: string) {
    try {
      sync.replaceStoredData(step)
    } catch (error) {
      console.error('Error replacing stored data:', error)
      setNotice(failureText)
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
    onGuest: sync.openAsGuest,
  }
  return { account, screen, isChecking: session === undefined, isHydrated, isReplacing }
}
