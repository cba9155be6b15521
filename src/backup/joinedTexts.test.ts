/*
 * Sends the older texts through automaticDocument and textsInBackup before joining them, so the
 * way into a backup and out again is checked along with the join.
 */
import { expect, it } from 'vitest'
import { automaticDocument } from './exportBackup'
import { joinedTexts, textsInBackup } from './joinedTexts'

const [tasks, inbox, notes] = ['dar-adarave-tasks', 'dar-adarave-unscheduled', 'dar-adarave-daily-notes']

it('adds what an older backup holds beside the texts, and leaves alone what they have themselves', () => {
  const older = {
    [tasks]: '[{"id":"tea"},{"id":"swim"}]',
    [notes]: '{"mon":{"text":"Rain"},"tue":{"text":"Sun"}}',
    'dar-adarave-gtd-frames': '[{"id":"work"}]',
    'dar-adarave-weather-zip': '10115',
  }
  const texts = {
    [inbox]: '[{"id":"swim","title":"Swim far"}]',
    [notes]: '{"mon":{"text":"","deleted":true},"tue":{"text":"Wind"}}',
  }
  const backup = automaticDocument({ texts: older, place: 'local', now: new Date() })
  // Swim stands in the inbox by now, so only tea comes back to the tasks. Monday's emptied note
  // gives way to Rain, Tuesday keeps Wind, and the zip is dropped, as madeByUser has no such key.
  expect(joinedTexts(texts, textsInBackup(backup))).toEqual({
    [tasks]: '[{"id":"tea"}]',
    [inbox]: texts[inbox],
    [notes]: '{"mon":{"text":"Rain"},"tue":{"text":"Wind"}}',
    'dar-adarave-gtd-frames': '[{"id":"work"}]',
  })
})
