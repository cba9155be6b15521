export { useInboxAutoArchive } from './inbox/useInboxAutoArchive'
export type { ChipReach } from './panel/useProjectFilter'
export { useProjectFilter } from './panel/useProjectFilter'
