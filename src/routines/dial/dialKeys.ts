import type { ParseKeys } from 'i18next'

type DialCommand = 'previousDay' | 'nextDay' | 'today' | 'fullScreen' | 'ambient' | 'layers'
export type DialCommands = Record<DialCommand, () => void>

interface DialKey {
  /** As the help writes it. */
  cap: string
  label: ParseKeys
  /** By the name of the pressed key. */
  presses: Partial<Record<string, DialCommand>>
}

/** Beside Escape, which closes whatever is on top. */
export const dialKeys: DialKey[] = [
  { cap: '← / →', label: 'shortcuts.prevNext', presses: { ArrowLeft: 'previousDay', ArrowRight: 'nextDay' } },
  { cap: 'T', label: 'shortcuts.goToToday', presses: { t: 'today' } },
  { cap: 'F', label: 'dial.enterFullscreen', presses: { f: 'fullScreen' } },
  { cap: 'A', label: 'dial.ambient', presses: { a: 'ambient' } },
  { cap: 'L', label: 'dial.layersKey', presses: { l: 'layers' } },
]
