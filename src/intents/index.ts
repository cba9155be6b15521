export { lastZelvoId } from './protocol'
