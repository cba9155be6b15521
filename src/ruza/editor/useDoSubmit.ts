import type { ParseKeys } from 'i18next'
import { useEffect, useEffectEvent, useState } from 'react'
import { useTranslation } from '../../ui/useTranslation'
import { doWriteStatus, writeDoRecord } from '../doWriting'
import type { RuzaWriteResult } from '../ledger/recordController'
import type { RuzaRecord } from '../records'

export interface DoSubmitInput {
  records: RuzaRecord[]
  recordRuza(records: RuzaRecord[]): Promise<RuzaWriteResult>
  /** The Dos that are still on their way to the store. */
  pendingIds: string[]
  onClose(): void
}

const messages: Partial<Record<string, ParseKeys>> = {
  completionUnavailable: 'ruza.view.completionUnavailable',
  readOnly: 'ruza.view.readOnly',
  notLoaded: 'ruza.view.loadError',
}

function messageOf(error: unknown): ParseKeys {
  const known = error instanceof Error && 'code' in error && messages[String(error.code)]
  if (known) return known
  const isInterval = error instanceof TypeError || error instanceof RangeError
  return isInterval ? 'ruza.view.completeInterval' : 'ruza.view.updateFailed'
}

/** Writes what the Do editor has prepared. The editor closes once it is stored, and not before. */
export function useDoSubmit({ records, recordRuza, pendingIds, onClose }: DoSubmitInput) {
  const { t } = useTranslation()
  const [error, setError] = useState<ParseKeys | null>(null)
  const [isSubmitting, setSubmitting] = useState(false)
  /** The ledger keeps it until the store takes it. */
  const [held, setHeld] = useState<RuzaRecord | null>(null)

  const settle = useEffectEvent(() => {
    if (!held || pendingIds.includes(held.id)) return
    const status = doWriteStatus(held, records)
    if (status === 'saved') onClose()
    if (status !== 'superseded') return
    setHeld(null)
    setError('ruza.view.recordChanged')
  })
  useEffect(() => settle(), [held, pendingIds, records])

  /** `prepare` answers null when the Do has changed meanwhile. */
  async function submit(prepare: () => RuzaRecord | null) {
    setError(null)
    setSubmitting(true)
    try {
      const prepared = prepare()
      if (!prepared) return setError('ruza.view.recordChanged')
      const result = await writeDoRecord(recordRuza, prepared)
      if (result.ok) onClose()
      else setHeld(prepared)
    } catch (error) {
      setError(messageOf(error))
    } finally {
      setSubmitting(false)
    }
  }
  return { submit, isSubmitting, isHeld: held !== null, error: error && t(error), setError }
}
