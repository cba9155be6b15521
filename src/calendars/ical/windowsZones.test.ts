import cldr from 'cldr-core/supplemental/windowsZones.json'
import { expect, test } from 'vitest'
import { windowsZoneToIana } from './windowsZones'

test('each zone of Windows has the name that the CLDR gives for the whole world', () => {
  const zones = cldr.supplemental.windowsZones.mapTimezones.map(({ mapZone }) => mapZone)
  const ofWorld = zones.filter(({ _territory }) => _territory === '001')
  expect(windowsZoneToIana).toEqual(Object.fromEntries(ofWorld.map(({ _other, _type }) => [_other, _type])))
})
