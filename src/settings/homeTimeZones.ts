import type { TFunction } from 'i18next'
import type english from '../../public/locales/en/translation.json'
import { deviceTimeZone, isSameTimeZone } from '../lib/timeZone'

// The time zones that the settings offer as the user's home.

const zones: [name: string, label?: keyof typeof english.settings.timeZoneNames][] = [
  ['Pacific/Honolulu', 'hawaii'],
  ['America/Anchorage', 'alaska'],
  ['America/Los_Angeles', 'pacific'],
  ['America/Denver', 'mountain'],
  ['America/Phoenix', 'arizona'],
  ['America/Chicago', 'central'],
  ['America/New_York', 'eastern'],
  ['America/Toronto', 'easternCanada'],
  ['America/Halifax'],
  ['America/Sao_Paulo'],
  ['UTC'],
  ['Europe/London'],
  ['Europe/Dublin'],
  ['Europe/Lisbon'],
  ['Europe/Paris'],
  ['Europe/Berlin'],
  ['Europe/Rome'],
  ['Europe/Warsaw'],
  ['Europe/Athens'],
  ['Europe/Helsinki'],
  ['Europe/Istanbul'],
  ['Europe/Moscow'],
  ['Africa/Cairo'],
  ['Africa/Nairobi'],
  ['Africa/Johannesburg'],
  ['Asia/Dubai'],
  ['Asia/Karachi'],
  ['Asia/Kolkata'],
  ['Asia/Dhaka'],
  ['Asia/Bangkok'],
  ['Asia/Singapore'],
  ['Asia/Shanghai'],
  ['Asia/Hong_Kong'],
  ['Asia/Seoul'],
  ['Asia/Tokyo'],
  ['Australia/Perth'],
  ['Australia/Adelaide'],
  ['Australia/Sydney'],
  ['Pacific/Auckland'],
  ['Pacific/Fiji'],
]

export const homeTimeZones = zones.map(([name]) => name)

export function timeZoneLabel(t: TFunction, zone: string): string {
  const name = zone.replaceAll('_', ' ')
  const label = zones.find(([other]) => other === zone)?.[1]
  return label ? `${name} — ${t(`settings.timeZoneNames.${label}`)}` : name
}

/** The zone as the list names it. */
export const listedTimeZone = (zone: string): string =>
  homeTimeZones.find(listed => isSameTimeZone(listed, zone)) ?? zone

/** The zones to choose from; the present choice and the device's own zone stand first when the list lacks them. */
export const homeTimeZoneChoices = (current: string, device = deviceTimeZone()): string[] => [
  ...new Set([current, device].map(listedTimeZone).filter(zone => !homeTimeZones.includes(zone))),
  ...homeTimeZones,
]
