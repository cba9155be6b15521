import type { Session } from '@supabase/supabase-js'
import { accountErrorText } from './accountErrors'
import { createBystander, hostedClient, mailRecoveryEnabled } from './hostedClient'

// A link in a mail of the account service brings a session along in the page's address. That says who wants to sign in;
// anybody can send such a link, so whether they do is for the user to decide.

export type MailLink =
  | { failure: string }
  | {
      email: string
      /** They have asked for a new password. */
      isRecovery: boolean
      /** Signs in, with tokens that have stood in no address. */
      accept(): Promise<Session | null>
      /** Ends the session: its tokens must not outlive the question. */
      decline(): Promise<unknown>
    }

const deadLinkText = '邮件里的链接已经失效或用过了，请重新获取一封邮件。'

let arrived: URLSearchParams | null = null

/** Takes the session out of the address, before bookmarks, the history or anybody else can keep it. */
export function takeMailLink(): void {
  const facts = new URLSearchParams(location.hash.slice(1))
  if (!hostedClient || !['access_token', 'error', 'error_description'].some(name => facts.has(name))) return
  arrived = facts
  history.replaceState(history.state, '', location.pathname + location.search)
}

/** What the link with which the page was opened wants; null without one. Before it is accepted, nothing is written. */
export async function readMailLink(): Promise<MailLink | null> {
  const facts = arrived
  arrived = null
  if (!facts) return null
  const accessToken = facts.get('access_token')
  const refresh_token = facts.get('refresh_token')
  if (!accessToken || !refresh_token) return { failure: deadLinkText }

  // The page's own client would end the present session over a dead token.
  const { auth } = createBystander()
  const decline = () => auth.admin.signOut(accessToken, 'local')
  if (!mailRecoveryEnabled) {
    await decline()
    return null
  }
  const { data, error } = await auth.getUser(accessToken)
  if (error) {
    const reason = accountErrorText(error)
    return { failure: reason === error.message ? deadLinkText : reason }
  }
  return {
    email: data.user.email ?? '',
    isRecovery: facts.get('type') === 'recovery',
    async accept() {
      const answer = await hostedClient?.auth.refreshSession({ refresh_token })
      if (answer?.error) throw answer.error
      return answer?.data.session ?? null
    },
    decline,
  }
}
