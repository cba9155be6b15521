/*
 * Decides what stands on the page: a waiting notice, the account screen or the planner.
 * useAccountGate holds the state; Entrance turns it into one of these, and AccountContext hands
 * the account to whatever is drawn below. The two dialogs stand beside Entrance, so they can come
 * up over any of its screens. The planner is drawn only by the last case of Entrance.
 */
import { type ReactNode, useEffect } from 'react'
import { UnsentOwner } from '../core'
import { phoneBridge } from '../platform/bridges'
import { Button } from '../ui/Button'
import { type Account, AccountContext } from './AccountContext'
import { AccountScreen } from './AccountScreen'
import { GateScreen } from './GateScreen'
import { LeaveDialog } from './LeaveDialog'
import { LinkDialog } from './LinkDialog'
import type { MailLink } from './mailLink'
import type { AccountEnding } from './syncParts'
import { useAccountGate } from './useAccountGate'

interface AccountGateProps {
  /** The same at each drawing. */
  endings: AccountEnding[]
  children: ReactNode
}

/** Stands before the planner: it exists only for a guest, or once this device's data and the account's agree. */
export function AccountGate({ endings, children }: AccountGateProps) {
  const gate = useAccountGate(endings)
  // Runs once, after the first drawing, whatever screen that shows; without a bridge or without
  // this method nothing happens.
  useEffect(() => phoneBridge()?.notifyAppReady?.(), [])
  return (
    <AccountContext value={gate.account}>
      <UnsentOwner value={gate.account.session?.user.id ?? 'guest'}>
        <Entrance {...gate}>{children}</Entrance>
      </UnsentOwner>
      {gate.answerLeaving && <LeaveDialog onAnswer={gate.answerLeaving} />}
      {gate.link && (
        <LinkDialog link={gate.link} consequence={consequenceOf(gate.link, gate.account)} onAnswer={gate.answerLink} />
      )}
    </AccountContext>
  )
}

/** What signing in through a link does to whoever uses the planner now. */
function consequenceOf(link: MailLink, { session, guest }: Account): string {
  if (session && 'email' in link && session.user.email === link.email) return ''
  if (session) return `${session.user.email} 会从这台设备退出，未同步的内容会先存成文件。`
  return guest ? '你在这台设备上的计划也会存进这个账户。' : ''
}

interface EntranceProps extends ReturnType<typeof useAccountGate> {
  children: ReactNode
}

/**
 * The order of the cases matters: while the check runs, a missing session does not yet mean that
 * nobody is signed in.
 */
function Entrance({ account, screen, isChecking, isHydrated, isMounted, children }: EntranceProps) {
  const { session, guest, syncStatus, message, signOut } = account
  if (isChecking) return <Opening text="正在打开你的空间…" />
  if (session && !isHydrated) {
    if (syncStatus !== '同步失败') return <Opening text="正在同步你的计划…" />
    return (
      <Opening text={message}>
        <Button look="primary" onClick={() => location.reload()}>
          重试
        </Button>
        <Button onClick={signOut}>返回登录</Button>
      </Opening>
    )
  }
  // With a session the form appears only to set a new password; without one it appears to
  // everybody who is not a guest.
  if (session ? screen.mode === 'update' : !guest) return <AccountScreen {...screen} />
  // Nothing is drawn while the planner is unmounted, as when reloadLocal replaces stored data.
  return isMounted && children
}

/** Most often over in a moment: it comes up only when that takes longer. */
const Opening = ({ text, children }: { text: string; children?: ReactNode }) => (
  <GateScreen className="animate-appear [animation-delay:300ms] [animation-fill-mode:backwards]">
    <h1 className="sr-only">HUSH Duzaruz</h1>
    <p role="status" className="mt-4 text-balance break-keep wrap-anywhere text-soft">
      {text}
    </p>
    <div className="grid gap-3 not-empty:mt-6">{children}</div>
  </GateScreen>
)
