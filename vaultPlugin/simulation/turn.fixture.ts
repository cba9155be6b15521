import { vi } from 'vitest'
import { never } from '../../src/obsidian/simulation/world.fixture'
import { beginCount } from './quickCrypto.fixture'
import { rowServer } from './rowServer.fixture'

// All devices run in this one page, so only one of them has its turn. In the middle of it, the line may break, the page may
// be closed, or another device may come first.

export interface Machine {
  /** By its own clock, in ms. */
  now(): number
  /** Its local store. */
  storage: Map<string, string>
}

export type Ending = 'request lost' | 'answer lost' | 'closed'

export interface Plan {
  /** After so many requests. */
  stopAfter: number
  ending: Ending
  /** Happens with the last request before that, or with the first of all. */
  meanwhile?(): void | Promise<void>
}

interface Turn extends Plan {
  device: Machine
  close(): void
}

let turn: Turn | null = null
let server = rowServer()

export const present = <Device extends Machine>() => turn?.device as Device
export const rows = () => server

const setClock = () => turn && vi.setSystemTime(turn.device.now())

/** What a device hears of while it is another's turn. */
export function byClockOf(device: Machine, hear: () => void): void {
  vi.setSystemTime(device.now())
  hear()
  setClock()
}

export function beginWorld(): void {
  turn = null
  server = rowServer()
  beginCount()
}

/** Answers whether the device was closed in the middle. */
export async function inTurn(device: Machine, plan: Plan, work: () => Promise<void>): Promise<boolean> {
  const outer = turn
  const closing = new Promise<boolean>(resolve => {
    turn = { ...plan, device, close: () => resolve(true) }
  })
  setClock()
  try {
    return await Promise.race([work().then(() => false), closing])
  } finally {
    turn = outer
    setClock()
  }
}

/** Another device may come first. */
async function letOthers(asked: Turn): Promise<void> {
  const { meanwhile } = asked
  asked.meanwhile = undefined
  await meanwhile?.()
}

export async function request(address: string, { method = 'GET', body }: { method?: string; body?: string } = {}) {
  const asked = turn
  const { pathname } = new URL(address)
  if (!asked || pathname === '/events') return { ok: false, status: 404, text: '{}' }
  // For this one, all planners of the page wait together.
  if (pathname.endsWith('pairing')) return server.answer(method, address, body)
  if (asked.stopAfter <= 1 || asked.stopAfter === never) await letOthers(asked)
  const isOver = --asked.stopAfter < 0
  if (isOver && asked.ending === 'request lost') throw new TypeError('no line')
  const answer = server.answer(method, address, body)
  if (isOver && asked.ending === 'answer lost') throw new TypeError('no line')
  if (!isOver) return answer
  asked.close()
  return new Promise<typeof answer>(() => {})
}

/** In which another copy of the vault may take over. */
const leaseMs = 1500

/** No other pause ends by itself: the world says when rounds begin. */
export function setPause(action: () => void, ms?: number): number {
  if (ms === leaseMs && turn) letOthers(turn).then(action)
  return 0
}
