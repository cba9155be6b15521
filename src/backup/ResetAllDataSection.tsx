/*
 * Folds the reset behind a button and, when unfolded, shows the warning, an offer to export first
 * and the confirming button. If other copies of the data exist, it also asks how far the erasing
 * should reach. useSharedCopies decides both whether that question appears and which texts it
 * uses. Confirming passes the scope to startErase; without such copies that is 'device', even if
 * 'everywhere' was chosen before the last copy went away.
 */
import { useState } from 'react'
import { useSyncContext } from '../core'
import { isIcloudAvailable } from '../platform/icloudFiles'
import { type EraseScope, useDirectAccessState } from '../sync'
import { Button } from '../ui/Button'
import { RadioCard } from '../ui/RadioCard'
import { useTranslation } from '../ui/useTranslation'

/** By keys, the next step is what has just unfolded or folded, and not the beginning of the dialog. */
const takeFocus = (element: HTMLElement | null) => element?.focus()

/** Begins anew from an empty planner: folded, until somebody wants to. */
export function ResetAllDataSection({ onExportBackup }: { onExportBackup(): void }) {
  const { t } = useTranslation()
  const { startErase, isCloudSyncResting, cloudSyncConfig, vaultEnabled } = useSyncContext()
  /** Null until it is first unfolded. */
  const [isOpen, setOpen] = useState<boolean | null>(null)
  // Outlives folding, since the component stays mounted: whoever chooses 'everywhere' and cancels
  // finds it still chosen on unfolding again.
  const [scope, setScope] = useState<EraseScope>('device')
  // An empty string is an answer, too, and means that copies exist. Hence the comparisons with
  // null below: a plain truth check would drop the question for iCloud alone.
  const copies = useSharedCopies()
  if (!isOpen) {
    // Only `false`, which Cancel sets, brings the focus back to this button. With the initial null
    // it would otherwise be drawn here as soon as the page opens.
    return (
      <button
        type="button"
        ref={isOpen === false ? takeFocus : undefined}
        onClick={() => setOpen(true)}
        className="w-full rounded-md border px-4 py-3 text-left transition-colors hover:bg-red/10"
      >
        <span className="block font-medium text-red">{t('reset.title')}</span>
        <span className="block text-sm text-soft">{t('reset.subtitle')}</span>
      </button>
    )
  }
  // The tabIndex of -1 lets a script focus the section without making it a stop for the Tab key.
  // As takeFocus is the same function on every render, React calls it when the section comes or
  // goes, and choosing a scope does not pull the focus away from the radio cards.
  return (
    <section
      ref={takeFocus}
      tabIndex={-1}
      className="grid grid-cols-1 justify-items-start gap-3 rounded-md border border-red p-4 outline-none"
    >
      <h3 className="font-semibold text-red">{t('reset.title')}</h3>
      <p>{t('reset.warning')}</p>
      {(isCloudSyncResting || cloudSyncConfig?.enabled || vaultEnabled) && <p>{t('reset.serverStays')}</p>}
      <Button look="text" className="-ml-4" onClick={onExportBackup}>
        {t('reset.exportFirst')}
      </Button>
      {copies !== null && (
        <fieldset className="grid w-full min-w-0 grid-cols-1 gap-3">
          <legend className="sr-only">{t('reset.title')}</legend>
          <RadioCard
            name="erase-scope"
            label={t('reset.scopeDevice')}
            hint={t(`reset.scopeDeviceHint${copies}`)}
            isChosen={scope === 'device'}
            onChoose={() => setScope('device')}
          />
          <RadioCard
            name="erase-scope"
            label={t(`reset.scopeEverywhere${copies}`)}
            hint={t(`reset.scopeEverywhere${copies}Hint`)}
            isChosen={scope === 'everywhere'}
            onChoose={() => setScope('everywhere')}
          />
          {scope === 'everywhere' && <p className="text-sm">{t('reset.otherDevices')}</p>}
        </fieldset>
      )}
      <div className="flex flex-wrap gap-3 justify-self-end">
        <Button onClick={() => setOpen(false)}>{t('common.cancel')}</Button>
        <Button look="danger" onClick={() => startErase(copies === null ? 'device' : scope)}>
          {t('reset.confirm')}
        </Button>
      </div>
    </section>
  )
}

/** The copies that could bring the data back, as the texts name them; null when there are none. */
function useSharedCopies() {
  // The answer becomes part of text keys. With iCloud and a connection, `reset.scopeDeviceHint`
  // turns into `reset.scopeDeviceHintBoth`; with iCloud alone it stays as it is, and with a
  // connection alone it ends in `DirectAccess`.
  const { connected } = useDirectAccessState()
  if (isIcloudAvailable()) return connected ? 'Both' : ''
  return connected ? 'DirectAccess' : null
}
