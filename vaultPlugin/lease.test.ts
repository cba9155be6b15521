// @vitest-environment node
import { expect, it } from 'vitest'
import { createLease, leaseMs } from './lease'

/** Copies of a vault whose clocks differ, at one server. */
function vault() {
  // The server's one row, shared by the copies; time is the true time, in milliseconds.
  let row: { seq: number; record: Record<string, unknown> } | null = null
  let seq = 0
  let time = 0
  const copy = (deviceId: string, ahead = 0) => {
    // What this copy read last. Writes of others show up after its next fetch.
    let known = row
    const rows = {
      get: () => known && { seq: known.seq, envelope: '' },
      plain: () => known?.record ?? null,
      async sendPlain(_: string, record: object, insertOnly = false) {
        // An insert fails while a row is there, which decides between two copies that both want
        // it.
        if (insertOnly && row) return false
        row = { seq: ++seq, record: record as Record<string, unknown> }
        known = row
        return true
      },
      async fetch() {
        known = row
      },
      async remove() {
        row = null
        known = null
      },
    }
    const lease = createLease({ rows, deviceId, now: () => time + ahead, pause: async () => {} })
    return {
      async hold() {
        // lease.hold() expects rows that have just been read.
        await rows.fetch()
        return lease.hold()
      },
      giveBack: lease.giveBack,
    }
  }
  return {
    copy,
    pass(ms: number) {
      time += ms
    },
  }
}

it('lets one copy apply at a time, whatever the clocks say', async () => {
  const { copy, pass } = vault()
  const [laptop, phone] = [copy('laptop'), copy('phone', 60 * 60_000)]
  expect(await laptop.hold()).toBe(true)
  for (let minute = 0; minute < 10; minute++) {
    pass(60_000)
    // The laptop renews at each full minute, so the phone finds a new seq each time and its wait
    // of three minutes starts over.
    expect([await phone.hold(), await laptop.hold()]).toEqual([false, true])
  }
  // The laptop sleeps.
  expect(await phone.hold()).toBe(false)
  pass(leaseMs - 1)
  // 179,999 ms after the phone first saw the last renewal; one more makes the full 180,000.
  expect(await phone.hold()).toBe(false)
  pass(1)
  expect(await phone.hold()).toBe(true)
  expect(await laptop.hold()).toBe(false)
  await phone.giveBack()
  expect(await laptop.hold()).toBe(true)
})

it('goes to one of two that take it over at once', async () => {
  const { copy, pass } = vault()
  await copy('laptop').hold()
  // Their first hold() starts the wait on the laptop's row.
  const others = [copy('phone'), copy('tablet')]
  await Promise.all(others.map(other => other.hold()))
  pass(leaseMs)
  await Promise.all(others.map(other => other.hold()))
  const holding = await Promise.all(others.map(other => other.hold()))
  expect(holding.filter(Boolean)).toHaveLength(1)
})
