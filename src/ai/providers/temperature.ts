import { readText, writeText } from '../../platform/localStore'
import { type AiConfig, temperatureRefusedKey } from '../aiConfig'

// A model that has refused this dial once isn't asked with it again.

const refusing = () => readText(temperatureRefusedKey)?.split('\n') ?? []

export const refusesTemperature = ({ model }: AiConfig) => refusing().includes(model)

export function noteTemperatureRefused({ model }: AiConfig): void {
  try {
    writeText(temperatureRefusedKey, [...refusing(), model].join('\n'))
  } catch {
    // A full store: the next question finds out again.
  }
}
