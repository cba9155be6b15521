import type { TextStore } from '../platform/textStore'

/**
 * The planner as it was before the last import, kept by features that stand on this one. In front, it notes what it knows of
 * other devices' plans: "known" when they were shared already, "came" when they have come in since, nothing before that.
 */
export const beforeImportKey = 'hush-before-import'

/** Others' plans come in. Whoever went back to a copy from before that would delete them everywhere. */
export function noteOthersPlans(store: TextStore): void {
  const copy = store.read(beforeImportKey)
  if (copy?.startsWith('{') && !copy.startsWith('{"others":'))
    store.write(beforeImportKey, `{"others":"came",${copy.slice(1)}`)
}
