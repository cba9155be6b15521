import { fetchedScreen } from '../core'

// Fetched when one of them is first opened.
export const RuzaDesktopView = fetchedScreen(() => import('./RuzaDesktopView'), 'RuzaDesktopView')
export const PhoneRuzaView = fetchedScreen(() => import('./PhoneRuzaView'), 'PhoneRuzaView')
export const RuzaStatsStrip = fetchedScreen(() => import('./statistics/RuzaStatsStrip'), 'RuzaStatsStrip')
/** The buttons come with the view that answers them. */
export const RuzaHeaderActions = fetchedScreen(async () => {
  await PhoneRuzaView.fetch()
  return import('./RuzaHeaderActions')
}, 'RuzaHeaderActions')
