import { loginApart } from '../lib/addressLogin'
import { hostOf } from '../lib/hostOf'
import { isSealed, seal, unseal } from '../platform/secrets'

// Passwords of calendars lie sealed in the settings. Each opens only the host for which it was typed: an address may be
// changed on another device, or point elsewhere by a slip.

export interface CalendarLogin {
  username?: string
  password?: string
  passwordHost?: string
}

/** As it is stored. */
export const sealedPassword = async (password: string, address: string) => ({
  password: await seal(password),
  passwordHost: hostOf(address),
})

/** Some bytes are no text, and a "%" may stand for itself. */
const decoded = (text: string) =>
  text.replace(/(?:%[\da-f]{2})+/gi, bytes => {
    try {
      return decodeURIComponent(bytes)
    } catch {
      return bytes
    }
  })

/** An address, and the login that stood in it. Its password is yet to be sealed. */
export function splitLogin(typed: string): { address: string; login?: CalendarLogin } {
  const { address, login } = loginApart(typed)
  if (login === undefined) return { address }
  const [username = '', ...parts] = login.split(':')
  const password = parts.join(':')
  return {
    address,
    login: {
      ...(username && { username: decoded(username) }),
      ...(password && { password: decoded(password), passwordHost: undefined }),
    },
  }
}

/** Earlier versions have noted no host. */
export const isTypedFor = ({ passwordHost }: CalendarLogin, address: string) =>
  passwordHost === undefined || passwordHost === hostOf(address)

/** The readable password; none where it was typed for another host, or the browser has lost the key to it. */
export const passwordFor = async (login: CalendarLogin, address: string): Promise<string> =>
  (isTypedFor(login, address) && (await unseal(login.password ?? ''))) || ''

/** Comes from an address or an earlier version. */
export const isUnsealed = ({ password, passwordHost }: CalendarLogin) => Boolean(password) && passwordHost === undefined

/** The record with its password as it is stored. Earlier versions have kept it readable, and note no host. */
export async function withSealedPassword<Login extends CalendarLogin>(login: Login, address: string): Promise<Login> {
  const { password = '' } = login
  if (!isUnsealed(login)) return login
  return isSealed(password)
    ? { ...login, passwordHost: hostOf(address) }
    : { ...login, ...(await sealedPassword(password, address)) }
}
