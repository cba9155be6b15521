/*
 * Compares the device's time zone with the home zone from the app context and renders nothing when
 * they match. Otherwise it names both zones and puts the caller's children beneath.
 */
import type { ReactNode } from 'react'
import { useAppContext } from '../core'
import { deviceTimeZone, isSameTimeZone } from '../lib/timeZone'
import { useTranslation } from '../ui/useTranslation'

/** Says that the device is elsewhere than at home. */
export function TimeZoneNotice({ children }: { children: ReactNode }) {
  const { t } = useTranslation()
  const { homeTimezone } = useAppContext()
  const device = deviceTimeZone()
  if (isSameTimeZone(device, homeTimezone)) return null
  // For display only: America/New_York becomes America/New York, while the comparison above uses
  // the unchanged names.
  const nameOf = (zone: string) => zone.replaceAll('_', ' ')
  return (
    <section className="rounded-md bg-gold/15 p-3">
      <p className="font-semibold">{t('settings.timezoneMismatch')}</p>
      <p className="text-sm wrap-anywhere">
        {t('settings.timezoneDevice')}
        {t('common.colon')}
        {nameOf(device)} · {t('settings.timezoneHome')}
        {t('common.colon')}
        {nameOf(homeTimezone)}
      </p>
      {children}
    </section>
  )
}
