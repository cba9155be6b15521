import { extractTags } from '../lib/titleText'
import type { EnergyKind, Task } from './records'

const restoreWords = new Set(
  'health gym workout exercise run running walk yoga meditate meditation breakfast lunch dinner meal eat break rest nap sleep recharge recovery relax relaxation unwind chill'.split(
    ' ',
  ),
)

/** Whether a task takes energy or gives it: as the user has said, else by the words of its title. */
export function taskEnergyOf({ title, energy }: Pick<Task, 'title' | 'energy'>): EnergyKind {
  const words = [...extractTags(title), ...title.toLowerCase().split(/\P{L}+/u)]
  return energy ?? (words.some(word => restoreWords.has(word)) ? 'restore' : 'effort')
}
