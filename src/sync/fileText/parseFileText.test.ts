/*
 * Checks `parseFileText` with texts above its limit for long ones, so that both go by way of the
 * pieces first.
 */
import { expect, it } from 'vitest'
import { parseFileText } from './parseFileText'

const long = 'x'.repeat(1000)

it('reads a long file as JSON does, whatever its keys are called', async () => {
  const records = Array.from({ length: 450 }, (_, id) => ({ id, notes: long }))
  const notes = Object.fromEntries(records.map(({ id }) => [`day ${id}`, { text: long }]))
  // `data` stands last because the parser puts it behind everything beside it, and the texts are
  // compared with their order of keys.
  const text = JSON.stringify({ version: 3, data: { tasks: records, notes, none: [], proto: 1, on: true } })
    .replace('"day 7"', '"__proto__"')
    .replace('"proto"', '"__proto__"')
  expect(JSON.stringify(await parseFileText(text))).toBe(text)
})

it('says what is wrong with a text that was cut off', async () => {
  await expect(parseFileText(`{"data":{"tasks":["${long.repeat(400)}`)).rejects.toThrow(SyntaxError)
})
