import { Stethoscope } from 'lucide-react'
import { useState } from 'react'
import { useFeatureContext, useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { sayAloud } from '../../ui/sayAloud'
import { useTranslation } from '../../ui/useTranslation'
import { useActing } from '../settings/useActing'
import { DiagnosticsTable } from './DiagnosticsTable'
import { formatSyncDiagnosticsReport } from './report'
import type { SyncDiagnostics } from './runSyncDiagnostics'

/** One press tells what this device sees in every way of syncing. */
export function SyncDiagnosticsCard() {
  const { t } = useTranslation()
  const { fetchPlannerSide, sweepConflictCopies, isCloudSyncResting } = useSyncContext()
  const { sharedRoster } = useFeatureContext()
  const [found, setFound] = useState<SyncDiagnostics | null>(null)
  const [isRunning, setRunning] = useState(false)
  const { isBusy: isSweeping, act: whileSweeping } = useActing()
  const [isCopied, setCopied] = useState(false)

  async function run() {
    if (isRunning) return
    setRunning(true)
    setCopied(false)
    try {
      const [{ runSyncDiagnostics }, side] = await Promise.all([import('./runSyncDiagnostics'), fetchPlannerSide()])
      setFound(await runSyncDiagnostics({ ...side, roster: sharedRoster, now: () => new Date() }))
    } catch (error) {
      console.error('[sync] check failed:', error)
    } finally {
      setRunning(false)
    }
  }

  async function sweep() {
    await whileSweeping(sweepConflictCopies)
    await run()
  }

  async function copy(report: string) {
    try {
      await navigator.clipboard.writeText(report)
      setCopied(true)
      sayAloud(t('icloudDiag.copied'))
    } catch {
      setCopied(false)
    }
  }

  const { icloud, local, directAccess } = found ?? {}
  const isLeftOut = icloud && (icloud.container.available === false || !icloud.syncEnabled)
  return (
    <section className="grid grid-cols-1 gap-3 border-t pt-4">
      <div className="flex flex-wrap items-center gap-2">
        <Stethoscope size={18} className="text-soft" />
        <p className="grow font-semibold">{t('icloudDiag.title')}</p>
        <Button aria-disabled={isRunning} onClick={run}>
          {t(isRunning ? 'icloudDiag.running' : 'icloudDiag.run')}
        </Button>
      </div>
      <p className="text-sm text-soft">{t('icloudDiag.hint')}</p>
      {found && (
        <>
          <DiagnosticsTable found={found} />
          {isLeftOut && Number(local?.taskCount) > 0 && (
            <p className="text-sm text-gold">{t('icloudDiag.notSyncingNote')}</p>
          )}
          <div className="flex flex-wrap gap-3">
            {!isCloudSyncResting && Boolean(directAccess?.conflicts?.length) && (
              <Button aria-disabled={isSweeping || isRunning} onClick={sweep}>
                {t(isSweeping ? 'icloudDiag.sweeping' : 'icloudDiag.sweep')}
              </Button>
            )}
            <Button onClick={() => copy(formatSyncDiagnosticsReport(found))}>
              {t(isCopied ? 'icloudDiag.copied' : 'icloudDiag.copy')}
            </Button>
          </div>
        </>
      )}
    </section>
  )
}
