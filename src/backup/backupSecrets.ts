import { loginApart } from '../lib/addressLogin'
import { isMap } from '../lib/isMap'

// Passwords and access keys stay on the device: what is sealed opens nowhere else, and what is not is nobody's business.

// Beside a password stands the host for which it was typed.
const secretFields = new Set(['password', 'passwordHost', 'appPassword', 'apiKey'])

/** Who gets a password: for another server or user it is none. */
const receiverFields = [
  'provider',
  'nextcloudUrl',
  'webdavUrl',
  'username',
  'url',
  'baseUrl',
  'webhookUrl',
  'caldavBaseUrl',
  'taskCalendarUrl',
]

// Only from quotes that begin a value: looking on from each one within a long text takes minutes.
const mayHoldSecrets = new RegExp(
  String.raw`"(password|appPassword|apiKey)"|(?<!\\)"\s*\w+:(?:[^\s"\\]|\\.)*@|"(${receiverFields.join('|')})":"\s*\w+:(?:[^"\\]|\\.)*@`,
)

/** What people write may begin with an address, too. Where a server is named, blanks stand in the password. */
function withoutLogin(text: string, isReceiver = false): string {
  const { address, login = '' } = loginApart(text)
  return /\s/.test(login) && !(isReceiver && login.includes(':')) ? text : address
}

function sharedValue(name: string, value: unknown) {
  if (secretFields.has(name)) return undefined
  return typeof value === 'string' ? withoutLogin(value, receiverFields.includes(name)) : value
}

/** Whether a backup names the same receiver as this device, whose address may hold a login. */
export const isOwnSetting = (value: unknown, own: unknown) =>
  (value ?? '') === (own ?? '') || (typeof own === 'string' && value === withoutLogin(own, true))

/** Passwords whose address is a stored text of its own. */
export const addressKeys = {
  'dar-adarave-task-calendar-auth': 'dar-adarave-task-calendar-url',
  'dar-adarave-calendar-url-auth': 'dar-adarave-sync-url',
}

/** Undefined when nobody can say what the text holds. */
export function withoutSecrets(text: string): string | undefined {
  // Some keys hold an address as it is.
  const bare = withoutLogin(text)
  if (!mayHoldSecrets.test(bare)) return bare
  try {
    return JSON.stringify(JSON.parse(text, sharedValue))
  } catch {
    return undefined
  }
}

function joinSecrets(value: unknown, own: unknown): unknown {
  if (Array.isArray(value) && Array.isArray(own)) {
    return value.map(entry => joinSecrets(entry, isMap(entry) && own.find(other => other?.id === entry.id)))
  }
  if (!isMap(value) || !isMap(own)) return value
  if (!receiverFields.every(field => isOwnSetting(value[field], own[field]))) return value
  const secrets = Object.entries(own).filter(([name]) =>
    value[name] ? receiverFields.includes(name) : secretFields.has(name),
  )
  const parts = Object.entries(value).map(([name, part]) => [name, joinSecrets(part, own[name])])
  return Object.fromEntries([...parts, ...secrets])
}

/** The text with the passwords that this device has for the same servers and users. */
export function withOwnSecrets(text: string, own: string | undefined): string {
  if (!own || !mayHoldSecrets.test(own)) return text
  try {
    return JSON.stringify(joinSecrets(JSON.parse(text), JSON.parse(own)))
  } catch {
    return text
  }
}
