/*
 * Plays a page that reloads between two requests, one taken and one not, with fake timers in place
 * of real waiting.
 */
import { EventEmitter } from 'node:events'
import type { ServerResponse } from 'node:http'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createPageLine } from './pageLine'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A page that asks for news, and what it hears. */
function openPage(line: ReturnType<typeof createPageLine>) {
  const heard: { request?: string }[] = []
  const response = Object.assign(new EventEmitter(), {
    writeHead() {},
    write: (text: string) => heard.push(JSON.parse(text)),
    end() {},
  })
  line.open(response as unknown as ServerResponse)
  return { requests: () => heard.flatMap(({ request }) => request ?? []), leave: () => response.emit('close') }
}

it('waits for a page that reloads while it answers, but not for one that has taken nothing', async () => {
  const line = createPageLine({ present: () => ({}), onAnswer() {} })
  const page = openPage(line)
  // Both are told to the page in this order, so the first id it heard belongs to create_task.
  const [taken, missed] = [line.ask('create_task', {}), line.ask('get_day', {})]
  const [id = ''] = page.requests()
  line.take(id)
  page.leave()
  // Attached before the clock moves, or the rejection would come while nobody handles it.
  const refused = expect(missed).rejects.toThrow('the planner is not open')
  // Past the 3 seconds for an untaken request, but within the 20 that a taken one gets for the
  // page to return.
  await vi.advanceTimersByTimeAsync(15_000)
  await refused
  expect(openPage(line).requests()).toEqual([id])
  line.answer({ id, ok: true, data: { replayed: false } })
  expect(await taken).toEqual({ ok: true, data: { replayed: false } })
})
