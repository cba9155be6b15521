export { trmnlEnding } from './trmnlConfig'
export { useTrmnlSync } from './useTrmnlSync'
