/*
 * Plays random histories of deeds, syncs and loans on two devices against a new Life for each
 * history, which ends in comeToRest. Steps run strictly in turn, the asynchronous ones awaited, so
 * the drawn order is the order lived. The digest is replaced by a synchronous hash for the same
 * reason.
 */
import fc from 'fast-check'
import { beforeAll, it, vi } from 'vitest'
import { randomRuns } from '../lib/randomRuns.fixture'
import { sha256 } from '../lib/sha256'
import { type Answer, type Deed, deeds, Life } from './accountWords.fixture'

// HISTORIES=10000 npx vitest run src/app/accountWords    lives through others, and more of them

const runs = randomRuns(200)

beforeAll(() => {
  // The platform's digest answers from another thread: histories would not repeat.
  vi.spyOn(crypto.subtle, 'digest').mockImplementation(async (_, data) => sha256(data as ArrayBuffer).buffer)
  vi.spyOn(console, 'warn').mockReturnValue()
})

const device = fc.constantFrom<0 | 1>(0, 1)
const deed = fc.record({ device, deed: fc.constantFrom<Deed>(...deeds), choice: fc.nat(99) })
/**
 * With 'merge' listed twice, 'cloud' is drawn in one sync of three.
 */
const sync = fc.record({ device, answer: fc.constantFrom<Answer>('merge', 'merge', 'cloud') })
const visit = fc.record({ lentDevice: device })
const clock = fc.constantFrom(0, 0, 90_000, -86_400_000)

it(
  'loses no typed word of two guests with one account, whatever they answer',
  async () => {
    // The weights add up to 37, so a loan comes about once in 37 steps.
    const steps = fc.oneof(
      { weight: 30, arbitrary: deed },
      { weight: 6, arbitrary: sync },
      { weight: 1, arbitrary: visit },
    )
    // Without size 'max', fast-check would mostly stay far below maxLength.
    const history = fc.array(steps, { maxLength: 60, size: 'max' })
    const property = fc.asyncProperty(fc.tuple(clock, clock), history, async (clocks, steps) => {
      const life = new Life(clocks)
      for (const step of steps) {
        if ('lentDevice' in step) await life.lend(step.lentDevice)
        else if ('deed' in step) life.do(step.device, step.deed, step.choice)
        else await life.sync(step.device, step.answer)
      }
      await life.comeToRest()
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)
