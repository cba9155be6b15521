/*
 * Asks the page's own server whether it is open, and turns the answer into one of several views:
 * the server's own refusal, a field for the token or password that is missing, a line saying that
 * the key was accepted, or nothing. The stored key links the parts. Typing hands a trimmed key to
 * the store, a change of the stored key sets off another question, and the new verdict decides
 * what is drawn.
 */
import { useEffect, useState } from 'react'
import { observeText, readText } from '../../platform/localStore'
import { askWhetherOpen, keepRelayKey, relayKeyKey } from '../../platform/ownRelay'
import { pressEnd } from '../../ui/heldPress'
import { TextField } from '../../ui/TextField'
import { useCommittedText } from '../../ui/useCommittedText'
import { useTranslation } from '../../ui/useTranslation'
import { hasShellNetwork } from '../webdav/requests'
import { useSealHint } from './useSealHint'

const texts = {
  token: { reason: 'sync.errors.RELAY_TOKEN', label: 'sync.form.relayToken', hint: 'sync.form.relayTokenHint' },
  password: { reason: 'sync.errors.RELAY_PASSWORD', label: 'sync.form.relayPassword', hint: undefined },
} as const

/** What this page's own server says of the keys that are kept, also by other windows. */
function useVerdict() {
  const [verdict, setVerdict] = useState<Awaited<ReturnType<typeof askWhetherOpen>>>(null)
  const [triedKey, setTriedKey] = useState<string | null>(null)
  useEffect(() => {
    if (hasShellNetwork()) return
    async function look() {
      // The key is noted before the question, because it may change while the server answers.
      const tried = readText(relayKeyKey)
      const next = await askWhetherOpen()
      await pressEnd()
      // An answer to a key that has since been replaced is dropped; the observer has already begun
      // a look for the new one. No answer leaves the former verdict standing.
      if (!next || readText(relayKeyKey) !== tried) return
      setVerdict(next)
      setTriedKey(tried)
    }
    look()
    return observeText(relayKeyKey, look)
  }, [])
  // A missing key counts as refused only if one was stored when the server was asked. With nothing
  // stored, the same answer is merely a request for a key.
  return { ...verdict, isRefused: Boolean(verdict?.missing && triedKey) }
}

/** Says why this page's own server asks no others for it, and takes the key that is missing. Else it shows nothing. */
export function RelayKey() {
  const { t } = useTranslation()
  const { missing, refusal, isRefused } = useVerdict()
  const sealHint = useSealHint()
  const [key, setKey] = useState('')
  const [isFull, setFull] = useState(false)
  const text = useCommittedText(key, typed => {
    setKey(typed.trim())
    keepRelayKey(typed.trim()).then(
      () => setFull(false),
      () => setFull(true),
    )
  })
  const wanted = missing === 'token' || missing === 'password' ? texts[missing] : null
  // What nobody can type here, its own words say.
  if (!wanted && refusal) return <p className="rounded-md bg-well p-4 wrap-anywhere">{refusal}</p>
  if (!wanted) {
    // Before the first answer, refusal is undefined and not null, so nothing is claimed too early.
    // The key is what was typed since this component appeared; a page opened with a working key
    // stays silent.
    const isOpened = refusal === null && key
    return (
      isOpened && (
        <p className="text-green" role="status">
          {t('sync.form.relayKeyAccepted')}
        </p>
      )
    )
  }

  return (
    <div className="grid grid-cols-1 gap-3 rounded-md bg-well p-4">
      <p>{t(wanted.reason)}</p>
      {!globalThis.isSecureContext && <p>{t('sync.form.relayKeyOverHttp')}</p>}
      <TextField
        type="password"
        autoComplete="off"
        label={t(wanted.label)}
        hint={sealHint || (wanted.hint && t(wanted.hint))}
        {...text}
      />
      {(isFull || isRefused) && (
        <p role="alert" className="text-red">
          {t(isFull ? 'backup.errors.deviceFull' : 'sync.form.relayKeyRefused')}
        </p>
      )}
    </div>
  )
}
