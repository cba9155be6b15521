import type { ReactNode } from 'react'
import { useSyncContext } from '../../core'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'

interface TransportCardProps {
  title: string
  isOn: boolean
  /** Absent while there is nothing to switch. */
  onSwitch?(on: boolean): void
  children: ReactNode
}

/** One way of syncing in which a shell carries the file. */
export function TransportCard({ title, isOn, onSwitch, children }: TransportCardProps) {
  const { t } = useTranslation()
  const { isCloudSyncResting } = useSyncContext()
  return (
    <section className="grid grid-cols-1 gap-3 border-t pt-4">
      <div className="font-semibold">
        {onSwitch && !isCloudSyncResting ? <Switch label={title} checked={isOn} onChange={onSwitch} /> : title}
      </div>
      {isCloudSyncResting ? <p className="text-sm text-soft">{t('sync.form.restingHere')}</p> : children}
    </section>
  )
}
