export { holdsPlans } from './storedTexts'
