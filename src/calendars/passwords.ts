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

/** Earlier versions have noted no host. */
export const isTypedFor = ({ passwordHost }: CalendarLogin, address: string) =>
  passwordHost === undefined || passwordHost === hostOf(address)

/** The readable password; none where it was typed for another host, or the browser has lost the key to it. */
export const passwordFor = async (login: CalendarLogin, address: string): Promise<string> =>
  (isTypedFor(login, address) && (await unseal(login.password ?? ''))) || ''

/** The record with its password as it is stored. Earlier versions have kept it readable, and note no host. */
export async function withSealedPassword<Login extends CalendarLogin>(login: Login, address: string): Promise<Login> {
  const { password, passwordHost } = login
  if (!password || passwordHost !== undefined) return login
  return isSealed(password)
    ? { ...login, passwordHost: hostOf(address) }
    : { ...login, ...(await sealedPassword(password, address)) }
}
