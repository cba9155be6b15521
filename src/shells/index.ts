export { useProjectFilter } from './panel/useProjectFilter'
export { useShells } from './useShells'
