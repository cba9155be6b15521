// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { times } from '../../../bench/chance'
import { oddPayload } from '../../../tests/oddRecords'
import { buildHushBackup, parseHushBackup } from '../../accounts'
import { importBackup } from '../../accounts/importBackup'
import { useCalendarSyncState } from '../../calendars'
import { jsonSlice } from '../../core/storedSlice'
import { useGoalsProjects } from '../../goals'
import { useFocusLog, useFrames, useHabits, useRoutines } from '../../routines'
import { alone } from '../../routines/household.fixture'
import { dailyNotesKind } from '../../tasks'
import { type KnownTexts, loadPlanner } from './loadPlanner'
import { takeOver } from './otherWindows'
import { fakeState, fakeStore } from './plannerStore.fixture'
import { savePlanner, unitsOf } from './savePlanner'
import { useTaskLists } from './useTaskLists'

const now = new Date('2026-03-11T08:30:00.000Z')

type Texts = ReturnType<typeof oddPayload>

/** The ids of all single tasks with a title. */
const shownIds = (texts: Texts) =>
  ['dar-adarave-tasks', 'dar-adarave-unscheduled'].flatMap(key => {
    // Only the two lists of single tasks are read, and imported ones are passed over, so their
    // loss would not be noticed here.
    const records: { id: string; title?: unknown; imported?: unknown }[] = JSON.parse(texts[key] ?? '')
    // The quotes belong to the search: without them the id a1 would also be found within a12.
    return records.flatMap(({ id, title, imported }) => (typeof title === 'string' && !imported ? `"${id}"` : []))
  })

/** What the planner's features store. */
function openFeatures() {
  const input = { ...alone, today: '2026-03-11', playUISound() {}, pushUndoAction() {} }
  // Hooks run only within a component, so one rendered hook calls them all and hands back their
  // slices together.
  const useFeatures = () => [
    useTaskLists(),
    useGoalsProjects(),
    useHabits(input),
    useRoutines(input),
    useFrames({ ...input, ...alone, dataLoaded: false, pushUndoAction() {} }),
    useFocusLog(),
    useCalendarSyncState(),
  ]
  const { result, unmount } = renderHook(useFeatures)
  const slices = result.current.flatMap(feature => feature.slices)
  // What follows is only about the states behind them.
  unmount()
  // No feature above is asked for the daily notes, so their slice is built by hand over a fake
  // state.
  return [...slices, jsonSlice('dar-adarave-daily-notes', fakeState({}), { kind: dailyNotesKind })]
}

it('a thousand files of odd records are imported, loaded and merged: nothing with a title is lost, and no fault stays', () => {
  // The slices are opened once for all seeds, whereas the store and the known texts are new for
  // each.
  const slices = openFeatures()
  for (const seed of times(334, index => index)) {
    // Three files for each of 334 seeds make 1002. The offsets keep them apart: 0 to 333, 1000 to
    // 1333 and 2000 to 2333.
    const [own, imported, merged] = [oddPayload(seed), oddPayload(seed + 1000), oddPayload(seed + 2000)]
    const store = fakeStore(own)
    const known: KnownTexts = new Map()
    const open = () => loadPlanner(slices, store, known)
    function save(...kept: Texts[]) {
      expect(savePlanner(slices, store, known).unsaved, `saved ${seed}`).toEqual([])
      // Every text in the store is searched, not only the task lists, since a record may rightly
      // have ended up under another key.
      const texts = [...store.texts.values()]
      const lost = kept.flatMap(shownIds).filter(id => !texts.some(text => text.includes(id)))
      expect(lost, `lost in ${seed}`).toEqual([])
    }
    open()
    save(own)

    importBackup(parseHushBackup(JSON.stringify(buildHushBackup(imported, now))), now, store)
    open()
    // An import may not cost the device its own tasks, so both files are looked for.
    save(own, imported)

    // These texts go straight into the store, past savePlanner, as if another window had saved
    // them. The state learns of them only through takeOver, unit by unit.
    for (const [key, text] of Object.entries(merged)) store.write(key, text)
    for (const unit of unitsOf(slices)) takeOver(unit, store, known)
    save(merged)

    // A copy is needed, since the store goes on using its own map.
    const stored = new Map(store.texts)
    // What was odd has been mended or set aside by now, so loading again must report nothing, and
    // saving the unchanged state must leave the same texts.
    expect(open(), `fault in ${seed}`).toBe(false)
    save()
    expect(store.texts, `written again in ${seed}`).toEqual(stored)
  }
}, 120_000)
