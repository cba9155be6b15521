export { lastZelvoId, lifeZelvoId } from './protocol'
