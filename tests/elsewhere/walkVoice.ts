/*
 * Speaks and types to the planner's voice dialog, with a microphone given, refused or of no use
 * because AI is off. The ai fixture queues answers in next and keeps what it was sent in asked,
 * and its address goes into the stored settings before a tab opens. A script put into each page
 * notes the microphone tracks, so the tests can tell whether one is still live after the dialog
 * has finished or closed.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { startAiServer } from '../aiServer'
import { guest, longDone } from '../fixture'
import { noteMicrophones, withAi } from '../voiceSteps'
import type { Tab } from './browsers'
import { test as base, expect, press, pressKeys, see, seeText, typeIntoDialog } from './road'

const test = base.extend<{ ai: Awaited<ReturnType<typeof startAiServer>> }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  ai: async ({}, use) => {
    const ai = await startAiServer()
    await use(ai)
    ai.close()
  },
  // Depending on ai makes Playwright start the server first, so its address is known when the
  // storage is filled.
  stored: ({ ai }, use) => use({ ...guest, ...longDone, ...withAi(ai.address) }),
})

const recordButton = 'Hold Space or tap to record'

async function openVoice(tab: Tab) {
  await see(tab, `document.querySelector('main')`)
  await tab.type('v')
  // The dialog opens with a record button or with a text field, depending on whether it can
  // record, and either will do.
  await see(tab, `document.querySelector('[role=dialog] :is(textarea, [aria-label^=Hold])')`)
}

async function openPlanner(tab: Tab) {
  await tab.open('/?layout=classic&view=day')
  // Must come after the page has opened, as a navigation would drop it, and before the dialog can
  // ask for a microphone.
  await tab.read(`(${noteMicrophones})()`)
  await openVoice(tab)
}

/**
 * One entry for each noted track: [false] means that one was opened and has ended, [] that none
 * was opened.
 */
const isEachOn = (tab: Tab) => tab.read(`microphones.tracks.map(({ readyState }) => readyState === 'live')`)

/** For how many seconds something is to be heard. */
async function lengthOf(tab: Tab, recording: File) {
  // The page is reached through expressions in text, so the recording travels as a list of
  // numbers.
  const bytes = [...new Uint8Array(await recording.arrayBuffer())]
  // Silence counts as 0 seconds, however long the file is: a sample of the first channel has to
  // exceed 0.01.
  return tab.read(`(async () => {
    const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(new Uint8Array(${JSON.stringify(bytes)}).buffer)
    return sound.getChannelData(0).some(value => Math.abs(value) > 0.01) ? sound.duration : 0
  })()`)
}

test('a sentence is said while Space is held, and planned', async ({ tab, ai }) => {
  await openPlanner(tab)
  // Two answers in the order they are asked for: first the words of the recording, then the plan
  // made from them.
  ai.next.push('buy stamps today at 11pm')
  ai.next.push('{"newTasks":[{"title":"buy stamps","time":"23:00"}],"edits":[]}')
  await tab.down(' ')
  await seeText(tab, 'Recording...')
  await wait(1500)
  await tab.up(' ')
  await seeText(tab, '1 new task')
  expect(await isEachOn(tab)).toEqual([false])
  expect(await lengthOf(tab, ai.asked[0]?.recording as File)).toBeGreaterThan(1)
  await tab.type('\n')
  await see(tab, `!document.querySelector('[role=dialog]')`)
  await seeText(tab, 'Buy stamps')
})

test('whoever closes the dialog is heard no more, and nothing is sent', async ({ tab, ai }) => {
  await openPlanner(tab)
  // While the browser asks.
  await tab.read('void (microphones.isAsking = true)')
  await press(tab, recordButton)
  await seeText(tab, 'Waiting for the microphone')
  await pressKeys(tab, 'Escape')
  // The microphone is granted after the dialog has closed, so its track has to be ended as soon as
  // it arrives.
  await tab.read('void (microphones.isAsking = false, microphones.answer())')
  await expect.poll(() => isEachOn(tab)).toEqual([false])
  // While somebody speaks.
  await openVoice(tab)
  await press(tab, recordButton)
  await seeText(tab, 'Recording...')
  await pressKeys(tab, 'Escape')
  // The second entry is the track of this recording; the first one ended above.
  expect(await isEachOn(tab)).toEqual([false, false])
  // Gives a late request time to arrive, without which the empty list would prove little.
  await wait(500)
  expect(ai.asked).toEqual([])
})

test('without its microphone, the dialog says why, and the sentence is typed', async ({ startBrowser, openTab, ai }, {
  project,
}) => {
  // The shared browser was started with its microphone given, so a refusal needs another one.
  const tab = await openTab(await startBrowser({ microphone: 'refused' }))
  await openPlanner(tab)
  await press(tab, recordButton)
  await seeText(tab, project.name === 'Firefox' ? 'Please allow microphone permissions' : 'No microphone found')
  // Takes the expected error out of the list as well, because openTab fails a test whose tabs
  // still hold errors when it ends.
  expect(await tab.read('errors.splice(0)')).toEqual([expect.stringContaining('Microphone error:')])
  await tab.type('t')
  // A typed sentence needs no transcription, so one answer is enough.
  ai.next.push('{"newTasks":[{"title":"buy stamps","time":"23:00"}],"edits":[]}')
  await typeIntoDialog(tab, 'Buy stamps today at 11pm\n')
  await seeText(tab, '1 new task')
  expect(await isEachOn(tab)).toEqual([])
})

test.describe('without AI', () => {
  test.use({ stored: { ...guest, ...longDone } })

  test('nobody listens: the dialog says so, and the sentence is typed', async ({ tab }) => {
    await openPlanner(tab)
    await seeText(tab, 'Voice recording is not available on this device.')
    await typeIntoDialog(tab, 'Buy stamps today at 11pm\n')
    await seeText(tab, '1 new task')
    await tab.type('\n')
    await see(tab, `!document.querySelector('[role=dialog]')`)
    await seeText(tab, 'Buy stamps')
  })
})
