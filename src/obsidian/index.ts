export { obsidianEnding } from './ending'
export { migrateLegacyIdsOnLoad } from './legacyIds'
export { useObsidian } from './useObsidian'
