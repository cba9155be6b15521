/*
 * Checks when a copy from before an import gets the mark that others' plans have come in since.
 * The first test calls the function on bare texts; the other two let whole devices sync with one
 * server and then look into each device's store.
 */
import { expect, it } from 'vitest'
import { beforeImportKey, noteOthersPlans } from './beforeImport'
import { memoryStore } from './payload/slices.fixture'
import { openDevice, Server } from './webdav/devices.fixture'

it.each([
  ['{"format":"f"}', '{"others":"came","format":"f"}'],
  ['{"others":"known","format":"f"}', '{"others":"known","format":"f"}'],
  ['odd', 'odd'],
])("notes once that others' plans came after a copy that knew none: %s", (copy, noted) => {
  const store = memoryStore({ [beforeImportKey]: copy })
  // The second round must change nothing, as a copy that already begins with the note is left
  // alone.
  for (let time = 0; time < 2; time++) noteOthersPlans(store)
  expect(store.read(beforeImportKey)).toBe(noted)
})

it('hears of others by a file as their plans come, also the same ones, and not as it begins the file', async () => {
  const server = new Server()
  const [laptop, phone] = [await openDevice(server, ['Tea']), await openDevice(server, ['Tea'])]
  const hasCome = ({ store }: typeof laptop) => store.read(beforeImportKey)?.includes('came')
  for (const { store } of [laptop, phone]) store.write(beforeImportKey, '{"format":"f"}')
  await laptop.sync.sync()
  laptop.write({ id: 'Tea', title: 'Tea' })
  await laptop.sync.sync()
  // So far the laptop has met only the file that it began itself.
  expect(hasCome(laptop)).toBe(false)
  await phone.sync.sync()
  // Equal plans raise no conflict, yet they are another device's, so the mark is set.
  expect([Boolean(phone.view.cloudSyncConflict), hasCome(phone)]).toEqual([false, true])
  phone.write({ id: 'Milk' })
  await phone.sync.sync()
  await laptop.sync.sync()
  expect(hasCome(laptop)).toBe(true)
})

it('hears of others also where the user puts the own plans in the place of theirs', async () => {
  const server = new Server()
  await (await openDevice(server, ['Tea'])).sync.sync()
  const phone = await openDevice(server, ['Tea', 'Milk'])
  phone.store.write(beforeImportKey, '{"format":"f"}')
  await phone.sync.sync()
  // While the question is open the copy stays unmarked; the answer below sets the mark, even
  // though it favours the own plans.
  expect([Boolean(phone.view.cloudSyncConflict), phone.store.read(beforeImportKey)]).toEqual([true, '{"format":"f"}'])
  await phone.sync.answerFirstSync('local')
  expect(phone.store.read(beforeImportKey)).toContain('came')
})
