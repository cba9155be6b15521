import { useSyncContext } from '../../core'
import { routesThroughBridge } from '../../obsidian'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'

interface CreateNoteCheckboxProps {
  checked: boolean
  onChange(checked: boolean): void
}

/** A new goal or project can get a note of its own, which the vault's plugin makes. */
export function CreateNoteCheckbox({ checked, onChange }: CreateNoteCheckboxProps) {
  const { t } = useTranslation()
  const { obsidianConfig, bridgeHeartbeat } = useSyncContext()
  if (!obsidianConfig?.enabled) return null
  const isPaired = bridgeHeartbeat !== null && routesThroughBridge(bridgeHeartbeat)
  return (
    <Switch
      label={t('noteLink.create')}
      hint={isPaired ? undefined : t('noteLink.createNeedsPlugin')}
      disabled={!isPaired}
      checked={isPaired && checked}
      onChange={onChange}
    />
  )
}
