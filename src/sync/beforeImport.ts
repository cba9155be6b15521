import type { TextStore } from '../platform/textStore'

/**
 * The planner as it was before the last import, kept by features that stand on this one. It is a backup file with up to two notes
 * in front, which `accounts/beforeImport.ts` reads by their order. `others` tells of other devices' plans: "known" when they were
 * shared already, "came" when they have come in since, nothing before that. `hasImport`: it holds an import that somebody has
 * taken back.
 */
export const beforeImportKey = 'hush-before-import'

/** Others' plans come in. Whoever went back to a copy from before that would delete them everywhere. */
export function noteOthersPlans(store: TextStore): void {
  const copy = store.read(beforeImportKey)
  if (copy?.startsWith('{') && !copy.startsWith('{"others":'))
    store.write(beforeImportKey, `{"others":"came",${copy.slice(1)}`)
}
