export { migrateLegacyIdsOnLoad } from './legacyIds'
