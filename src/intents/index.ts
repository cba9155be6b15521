export { isEventName } from './event/eventIds'
export { lastZelvoId, lifeZelvoId } from './protocol'
export { repeatEventsSince } from './receive/repeatEvents'
