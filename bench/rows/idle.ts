import { components, longestFrame, type Scene, wholeWork } from '../scene'
import type { Tab } from '../tab'
import { under } from '../table'
import { openPhoneList } from './dragging'
import { openInbox } from './navigation'

/** Every fourth tick brings a new minute. */
export const twoMinutes = (name: string) => async (tab: Tab) => {
  for (let tick = 0; tick < 8; tick++) await tab.step(name, () => tab.run('probe.tick()'))
}

export const tickMeasures = [
  wholeWork,
  { ...longestFrame, limits: [under(50, 'full')] },
  // What shows the time.
  { ...components, limits: [...components.limits, under(30, 'full')] },
]

export const idleTick: Scene = {
  address: '/?layout=classic',
  round: twoMinutes('clock tick'),
  measures: tickMeasures,
}

export const inboxTick: Scene = {
  address: '/?layout=classic',
  prepare: openInbox,
  round: twoMinutes('clock tick, inbox open'),
  measures: tickMeasures,
}

export const phoneTick: Scene = {
  address: '/?layout=classic',
  screen: 'phone',
  prepare: openPhoneList,
  round: twoMinutes('phone, clock tick'),
  measures: tickMeasures,
}
