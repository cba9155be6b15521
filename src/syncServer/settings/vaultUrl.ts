import type { ParseKeys } from 'i18next'

// Which addresses a sync server may have. The rows are sealed, but the token that goes with each request isn't: without
// encryption on the way, it only travels at home.

type UrlVerdict =
  | { ok: true; warning?: false }
  | { ok: true; warning: true; messageKey: ParseKeys }
  | { ok: false; messageKey: ParseKeys }

const privateNets = [/^127\./, /^10\./, /^192\.168\./, /^172\.(1[6-9]|2\d|3[01])\./]

export function isPrivateLanHost(host: string): boolean {
  const name = host
    .trim()
    .toLowerCase()
    .replace(/^\[(.*)\]$/, '$1')
  if (['localhost', '::1'].includes(name) || /\.(localhost|local)$/.test(name)) return true
  const isAddress = /^\d{1,3}(\.\d{1,3}){3}$/.test(name) && name.split('.').every(group => Number(group) <= 255)
  return isAddress && privateNets.some(net => net.test(name))
}

export function checkVaultUrl(text: string): UrlVerdict {
  const address = text.trim()
  const { protocol, hostname } = new URL(URL.canParse(address) ? address : 'about:blank')
  if (protocol === 'https:') return { ok: true }
  if (protocol !== 'http:') return { ok: false, messageKey: 'sync.vaultUrl.invalid' }
  return isPrivateLanHost(hostname)
    ? { ok: true, warning: true, messageKey: 'sync.vaultUrl.insecureLanWarning' }
    : { ok: false, messageKey: 'sync.vaultUrl.httpRejected' }
}
