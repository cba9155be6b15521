/*
 * Renders the delivery warnings and the list of copies from a status worked out elsewhere. It
 * decides nothing about staleness and keeps the order of the lists it is given.
 */
import { formatDateForLocale } from '../../lib/localeText'
import { useTranslation } from '../../ui/useTranslation'
import type { ShownBridge } from './useBridgeStatus'

/** The copies of the vault that run the plugin, and whether edits arrive there. */
export function BridgeFleetStatus({ copies, behind, waiting }: Pick<ShownBridge, 'copies' | 'behind' | 'waiting'>) {
  const { t, i18n } = useTranslation()
  // `behind` needs no test here: `listBridgeCopies` filters it out of `copies`, so it is empty
  // whenever they are.
  if (copies.length === 0 && waiting === 0) return null
  // An instant that is null or can't be parsed is shown as "?", so the formatter isn't handed an
  // invalid Date, on which it would throw.
  const dateOf = (instant: string | null) =>
    Number.isNaN(Date.parse(instant ?? ''))
      ? '?'
      : formatDateForLocale(new Date(instant ?? ''), { dateStyle: 'medium' }, i18n.language)
  return (
    <div className="grid gap-1 wrap-anywhere">
      {waiting > 0 && <p className="text-red">{t('settings.obsidianBridgeDeliveryWaiting', { count: waiting })}</p>}
      {behind.length > 0 && (
        <p className="text-red">
          {t('settings.obsidianBridgeFleetBehind', { names: behind.map(({ name }) => name).join(t('common.comma')) })}
        </p>
      )}
      {copies.length > 0 && <h4 className="font-medium">{t('settings.obsidianBridgeCopiesTitle')}</h4>}
      <ul className="grid gap-1">
        {copies.map(({ deviceId, name, stale, pairedAt, held }) => (
          <li key={deviceId} className={stale ? 'text-red' : undefined}>
            {stale
              ? t('settings.obsidianBridgeCopyBehind', { name, date: dateOf(pairedAt) })
              : t('settings.obsidianBridgeCopyCurrent', { name })}
            {held > 0 && <p>{t('settings.obsidianBridgeCopyHeld', { count: held })}</p>}
          </li>
        ))}
      </ul>
    </div>
  )
}
