export { isEventName } from './event/eventIds'
export { isDirectAccessIntentsEnabled } from './intentConfig'
export { lastZelvoId, lifeZelvoId } from './protocol'
export { repeatEventsSince } from './receive/repeatEvents'
