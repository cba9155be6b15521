/*
 * Three replacements go through one handle, and a second handle reads the result.
 */
import 'fake-indexeddb/auto'
import { expect, it } from 'vitest'
import { textDatabase } from './textDatabase'

it('holds exactly the texts that were last wanted', async () => {
  const database = textDatabase('hush-planner-agreed')
  await database.replace({ tasks: '[1]', notes: '{}' })
  await database.replace({ tasks: '[2]', goals: '[]' })
  // Refused by its second argument, so tasks stays at [2].
  await database.replace({ tasks: '[3]' }, () => false)
  expect(await textDatabase('hush-planner-agreed').read()).toEqual({ tasks: '[2]', goals: '[]' })
})
