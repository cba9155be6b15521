export { GoalsDashboard } from './GoalsDashboard'
