/*
 * Draws random histories and plays them on a world of planners in which devices 0 and 1 also run
 * the plugin against the row server. liveWithPlugin() gives each step either to the parent's
 * live() or to takeAppStep(), which lets copies go rounds, pair or quit, or changes the server.
 * settle() then carries notes and repeats rounds and passes until a turn writes nothing, after
 * which faults() tells what went wrong. Pairings are numbered, so that a restore can be judged by
 * which of them the copies knew.
 */
import fc from 'fast-check'
import { days, house, textDeeds } from '../../src/obsidian/simulation/deeds.fixture'
import { type Done, fileOf, minute, never, type Step, step, World } from '../../src/obsidian/simulation/world.fixture'
import type { Task } from '../../src/tasks'
import { calm, PairedDevice } from './device.fixture'
import { beginWorld, type Ending, type Plan, rows } from './turn.fixture'

// The same world, in which the vault's plugin runs on both laptops, and the phone has the plans alone.

type AppStep =
  | { copy: number; stopAfter: number; ending: Ending; quicker: { planner: number } | { copy: number } | null }
  | { quits: number }
  | { pairs: number }
  | { unpairs: number }
  | { gardener: number }
  | { server: 'backUp' | 'restore' }

/**
 * Gives 0 or 1, the laptops. Where the phone may take part too, the steps draw from fc.nat(2).
 */
const copy = fc.nat(1)
const choice = fc.nat(9)
/** With tasks of a project, in the planner and in its note. */
const projectStep: fc.Arbitrary<Done> = fc.oneof(
  fc.record({
    ...{ device: fc.nat(2), deed: fc.constantFrom('planInHouse', 'toHouse', 'toHouse', 'toHouse'), choice },
    ...{ day: fc.constantFrom(...days), isInEditor: fc.constant(false) },
  }),
  fc.record({
    ...{ device: copy, deed: fc.constantFrom(...Object.keys(textDeeds)), choice },
    ...{ day: fc.constant(house.note), isInEditor: fc.constant(true) },
  }),
)
/**
 * The weights add up to 18, so 10 of 18 of these steps are rounds. A third of the rounds have no
 * stop (3 of 9 choices), and quicker may be null.
 */
const appStep: fc.Arbitrary<AppStep> = fc.oneof(
  {
    weight: 10,
    arbitrary: fc.record({
      copy,
      stopAfter: fc.constantFrom(never, never, never, 0, 1, 2, 3, 5, 8),
      ending: fc.constantFrom<Ending>('request lost', 'answer lost', 'closed'),
      quicker: fc.option(fc.oneof(fc.record({ planner: fc.nat(2) }), fc.record({ copy }))),
    }),
  },
  { weight: 2, arbitrary: fc.record({ quits: copy }) },
  { weight: 1, arbitrary: fc.record({ pairs: copy }) },
  { weight: 1, arbitrary: fc.record({ unpairs: copy }) },
  { weight: 2, arbitrary: fc.record({ gardener: fc.nat(2) }) },
  { weight: 2, arbitrary: fc.record({ server: fc.constantFrom('backUp' as const, 'restore' as const) }) },
)

/**
 * World steps are listed twice, so they make up half of a history. Without the size 'max',
 * fast-check would mostly draw arrays far shorter than maxLength.
 */
export const histories = (maxLength = 40) =>
  fc.array(fc.oneof<fc.Arbitrary<Step | AppStep>[]>(step, step, appStep, projectStep), {
    maxLength,
    size: 'max',
  })

/**
 * Tells the two kinds apart by their keys alone, so no AppStep may get a key named device or wait.
 */
const isWorldStep = (step: Step | AppStep): step is Step => 'device' in step || 'wait' in step

export class PairedWorld extends World {
  private pairings = 0
  /** By copy of the vault, the last one with which it has gone a round. */
  private knownPairings = new Map<number, number>()
  /** The server has lost one that no copy knew, or another copy may bring back an older one. */
  private isForgotten = false

  /**
   * The server and the ids start anew before the parent makes its devices. The project's note is
   * then laid into both laptops' folders by hand, and carried once so that it counts as met.
   */
  constructor(errors: readonly number[]) {
    beginWorld()
    super(errors, (...parts) => new PairedDevice(...parts))
    for (const { folder, met } of [this.device(0), this.device(1)]) {
      folder.set(fileOf(house.note), { text: `# ${house.name}\n`, at: this.now })
      this.program.carry(folder, met, fileOf(house.note))
    }
  }

  /**
   * A field is set only after super() has returned, so the parent's constructor can't reach this
   * one.
   */
  private device = (index: number) => this.devices[index] as PairedDevice

  async pair(): Promise<void> {
    await this.device(0).pair(++this.pairings)
    await this.shareSettings()
  }

  private async shareSettings(): Promise<void> {
    await this.device(0).takeSettings(this.device(1))
    await this.device(1).takeSettings(this.device(0))
  }

  private async takeAppStep(step: AppStep): Promise<void> {
    this.now += 500
    if ('quits' in step) return this.device(step.quits).quit()
    if ('pairs' in step) return this.device(step.pairs).pair(++this.pairings)
    if ('unpairs' in step) {
      await this.shareSettings()
      return this.device(step.unpairs).unpair(++this.pairings)
    }
    if ('server' in step) {
      // A restore is harmless for the pairing only if each copy that has gone a round knew the
      // newest one. With pairings at 2 and copies that know 2 and 1, it counts as forgotten. The
      // length is checked because every() is true for an empty list. Once set, the flag stays.
      const known = [...this.knownPairings.values()]
      this.isForgotten ||= step.server === 'restore' && !(known.length > 0 && known.every(one => one === this.pairings))
      return rows()[step.server]()
    }
    // Each word is new and noted in typed before it is written, so its loss can be told from that
    // of any other.
    if ('gardener' in step) {
      const word = `w${++this.words}`
      this.typed.add(word)
      return this.device(step.gardener).writeIntoGarden(word)
    }
    const { copy, stopAfter, ending, quicker } = step
    // A copy can't come before itself, so a quicker one with the same number does nothing.
    const isOther = quicker && 'copy' in quicker && quicker.copy !== copy
    const meanwhile = async () => {
      if (isOther) await this.goRound(quicker.copy, calm)
      else if (quicker && 'planner' in quicker) await this.device(quicker.planner).pass()
    }
    await this.goRound(copy, { stopAfter, ending, meanwhile })
  }

  private async goRound(copy: number, plan: Plan): Promise<void> {
    await this.device(copy).round(plan)
    // A round that was to be broken off proves nothing about what the copy has read. Its earlier
    // number stays then, or 0 if it has none.
    const isKnown = plan.stopAfter === never && this.device(copy).settings.savedAt >= this.pairings
    this.knownPairings.set(copy, isKnown ? this.pairings : (this.knownPairings.get(copy) ?? 0))
  }

  async liveWithPlugin(history: readonly (Step | AppStep)[]): Promise<void> {
    for (const step of history) {
      if (isWorldStep(step)) await this.live([step])
      else await this.takeAppStep(step)
    }
  }

  protected override carry(index: number, day: string): void {
    super.carry(index, day)
    const { hasVault, folder, met } = this.device(index)
    // Notes that either laptop has besides the days are carried too, each once, but only to
    // devices with a vault.
    const notes = new Set([0, 1].flatMap(other => this.device(other).otherNotes()))
    if (hasVault) for (const note of notes) this.program.carry(folder, met, note)
  }

  /**
   * settle() looks for a turn in which this sum stands still, so writes on the server must count
   * as well as those of the parent.
   */
  protected override writes(): number {
    return super.writes() + rows().writes()
  }

  /**
   * Answers the number of the first turn without a write. For each device 20 minutes and two
   * rounds of 6 s pass, so with three devices a turn lasts 60 min 36 s.
   */
  override async settle(maxTurns = 20): Promise<number> {
    await this.shareSettings()
    if (!this.device(0).settings.value.pairing) await this.pair()
    for (let turn = 1; turn <= maxTurns; turn++) {
      const before = this.writes()
      for (const index of this.devices.keys()) {
        this.now += 20 * minute
        for (const day of days) this.carry(index, day)
        await this.shareSettings()
        for (let round = 0; round < 2; round++) {
          for (const copy of [0, 1]) await this.device(copy).round(calm)
          this.now += 6000
        }
        await this.device(index).pass()
        await this.device(index).meet('stored')
      }
      // The planner says so, and one pairs again.
      if (this.isForgotten && !this.device(0).isActive()) await this.pair()
      // Compared only after the possible new pairing, so that whatever it writes leads to another
      // turn.
      if (this.writes() === before) return turn
    }
    return Number.POSITIVE_INFINITY
  }

  override faults(): string[] {
    const told = (this.devices as PairedDevice[]).flatMap(({ problems, trouble, unsent }) => [
      ...problems,
      ...[trouble, unsent()].filter(text => text !== null && text !== ''),
    ])
    // Ids are compared within one device, across planned and unplanned tasks, as the devices
    // rightly share them. Of a, b, a the last is told, since indexOf finds the first.
    const ids = this.devices.map(({ state }) =>
      [...(state.tasks as Task[]), ...(state.unscheduledTasks as Task[])].map(({ id }) => String(id)),
    )
    const twice = ids.flatMap(own => own.filter((id, index) => own.indexOf(id) !== index)).map(id => `two tasks: ${id}`)
    return [
      ...super.faults(),
      ...twice,
      ...told.map(String),
      ...(rows().waiting() > 0 ? ['edits wait on the server'] : []),
    ]
  }
}
