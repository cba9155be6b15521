import { useEffect, useEffectEvent, useState } from 'react'
import { useMomentText } from '../../core'
import { sayAloud } from '../../ui/sayAloud'
import { useTranslation } from '../../ui/useTranslation'

export function useLastSyncedText(at: string | null): string {
  const { t } = useTranslation()
  const momentText = useMomentText()
  return at ? t('common.lastSynced') + t('common.colon') + momentText(at) : ''
}

/**
 * What "Sync now" does. Whoever listens hears how it has ended, also when the page looks as before. Only a new failure
 * speaks for itself.
 */
export function useSpokenSync(sync: () => unknown, failure: string | null, lastSynced: string | null) {
  const success = useLastSyncedText(lastSynced)
  const [round, setRound] = useState<{ failureBefore: string | null } | null>(null)
  const say = useEffectEvent((failureBefore: string | null) => {
    if (!failure || failure === failureBefore) sayAloud(failure || success)
  })
  useEffect(() => {
    if (round) say(round.failureBefore)
  }, [round])
  return async () => {
    await sync()
    setRound({ failureBefore: failure })
  }
}
