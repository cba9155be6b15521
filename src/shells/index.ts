export { useInboxAutoArchive } from './inbox/useInboxAutoArchive'
export { useProjectFilter } from './panel/useProjectFilter'
