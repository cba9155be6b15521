export { todoistEnding } from './storedKeys'
export type { TodoistSync } from './todoistTypes'
export { useTodoistSync } from './useTodoistSync'
