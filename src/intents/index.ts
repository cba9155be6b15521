export { lastZelvoId, lifeZelvoId } from './protocol'
export { repeatEventsSince } from './receive/repeatEvents'
