import i18n from 'i18next'
import { useEffect, useLayoutEffect, useState } from 'react'
import { makeRoom } from '../../accounts'
import { useCommands, useSharedState } from '../../core/members'
import type { UndoToast } from '../../core/notices'
import { reportBusy } from '../../core/pageBusy'
import type { StoredSlice } from '../../core/storedSlice'
import { askBeforeLeaving, useLeaveQuestion } from '../../core/useLeaveQuestion'
import { isLeaving } from '../../lib/pageLeaving'
import { desktopBridge } from '../../platform/bridges'
import {
  mayWrite,
  observeOtherWindows,
  readText,
  refuseWritesWhile,
  takeWriteTicket,
  turnOfOthers,
  type WriteTicket,
} from '../../platform/localStore'
import { nextFrame } from '../../platform/pageTime'
import { setAside, setRecordsAside } from '../../platform/setAside'
import { isTrayWindow } from '../../platform/trayWindow'
import { hasUserJustActed } from '../../platform/userActs'
import { armLocalEditGuard, isLocalEditGuardActive } from '../../routines'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { type KnownTexts, loadPlanner, type PlannerStore } from './loadPlanner'
import { takeOver } from './otherWindows'
import { type SaveReport, savePlanner, unitsOf, unsavedTexts, waitingChange } from './savePlanner'

refuseWritesWhile(isTrayWindow)

/** What follows when something was stored; `edited` says that the user has changed it. */
type SaveStep = (edited: boolean) => void
const afterSave = new Set<SaveStep>([() => desktopBridge()?.notifyDataChanged?.()])

/** Returns the function that ends it. */
function observeSaves(step: SaveStep): () => void {
  afterSave.add(step)
  return () => {
    afterSave.delete(step)
  }
}

const dataSetAside: UndoToast = {
  // It stays, and follows the language meanwhile.
  get message() {
    return i18n.t('app.dataSetAside')
  },
  actionable: false,
  stays: true,
}

const refused = { written: false, edited: false, full: false, setAside: false }

interface Memory {
  known: KnownTexts
  ticket: WriteTicket | null
  wasFull: boolean
  /** A change is on its way into the picture, and comes into the store right after. */
  isAwaited: boolean
  /** The user has made it. What comes from elsewhere until then would hide that. */
  isEditAwaited: boolean
}

interface PersistenceInput {
  /** What all features store; always the same ones in the same order. */
  slices: StoredSlice[]
  /** The application's clock: what the store has refused is tried again at each tick. */
  currentTime: Date
  afterLoad(): void
  dataLoaded: boolean
  setDataLoaded(loaded: boolean): void
  setUndoToast(toast: UndoToast): void
}

/** Loads the planner before its first picture, and keeps the store, the state and other windows in step from then on. */
export function usePersistence(input: PersistenceInput) {
  const { slices, currentTime, afterLoad, dataLoaded, setDataLoaded, setUndoToast } = input
  const [memory] = useState(
    (): Memory => ({ known: new Map(), ticket: null, wasFull: false, isAwaited: false, isEditAwaited: false }),
  )
  const { known } = memory
  /** What is changed on the screen and not yet in the store, such as while that is full. */
  const [unsavedKeys, setUnsavedKeys] = useSharedState<string[]>([])
  const store: PlannerStore = {
    read: readText,
    write(...change) {
      if (!memory.ticket?.write(...change)) throw new Error('This window may not write')
    },
    remove: key => memory.ticket?.remove(key),
    setAside,
    setRecordsAside,
    turnOfOthers,
  }

  /** Copies of earlier planners give way to what is typed. */
  function saveWithRoom(): SaveReport {
    const report = savePlanner(slices, store, known)
    if (!report.full || isLeaving() || !makeRoom(new Date())) return report
    const { written, edited, setAside } = report
    const next = saveWithRoom()
    return {
      ...next,
      written: written || next.written,
      edited: edited || next.edited,
      setAside: setAside || next.setAside,
    }
  }

  function save(): SaveReport | null {
    if (isTrayWindow()) return null
    const report =
      memory.ticket?.live && mayWrite()
        ? saveWithRoom()
        : { ...refused, unsaved: Object.keys(unsavedTexts(slices, known)) }
    if (report.setAside) setUndoToast(dataSetAside)
    if (report.full && !memory.wasFull) setUndoToast({ message: i18n.t('app.storageFull'), actionable: false })
    memory.wasFull = report.full
    if (String(report.unsaved) !== String(setUnsavedKeys.now())) setUnsavedKeys(report.unsaved)
    return report
  }

  function stampEdit(now: Date) {
    try {
      store.write('dar-adarave-cloud-sync-local-modified', now.toISOString())
      if (hasUserJustActed() || !isLocalEditGuardActive(now))
        store.write('dar-adarave-local-edit-at', now.toISOString())
    } catch (error) {
      console.error('Error saving data:', error)
    }
  }

  /** Answers the keys whose change the store has refused. */
  function saveAndTell(mayBeEdit = true): string[] {
    const report = save()
    const edited = mayBeEdit && report !== null && (report.edited || (report.written && memory.isEditAwaited))
    memory.isEditAwaited = false
    if (edited) stampEdit(new Date())
    if (report?.written) for (const follow of afterSave) follow(edited)
    return report?.unsaved ?? []
  }

  const { loadData, saveData, saveAwaited, saveOrAsk, saveChange, takeOverKey, takeIn, unsaved } = useCommands({
    unsaved: () => unsavedTexts(slices, known),
    loadData() {
      if (loadPlanner(slices, store, known)) setUndoToast(dataSetAside)
      afterLoad()
      // A start is no edit, although it completes what older versions have stored and may begin a new day.
      armLocalEditGuard(new Date())
      save()
      setDataLoaded(true)
    },
    /**
     * Saves what has changed, as happens by itself once a change is drawn. Answers the keys whose change the store has
     * refused.
     */
    saveData: () => saveAndTell(),
    saveAwaited() {
      if (!memory.isAwaited) return
      memory.isAwaited = false
      saveData()
    },
    /** A store without room says so while the user can still stay. */
    saveOrAsk(event: BeforeUnloadEvent) {
      saveAwaited()
      if (setUnsavedKeys.now().length > 0) askBeforeLeaving(event)
    },
    /**
     * Saves a change before anything else reacts to it; one of years of plans, which takes longer than a frame, once it
     * is seen.
     */
    saveChange() {
      const { isLong, isEdit } = waitingChange(slices, known)
      if (isLeaving() || !isLong) return void saveData()
      memory.isEditAwaited ||= isEdit
      if (memory.isAwaited) return
      memory.isAwaited = true
      window.addEventListener('beforeunload', saveOrAsk)
      nextFrame().then(() => {
        // The listener has to stay until now: Chromium only asks the user while somebody listens.
        window.removeEventListener('beforeunload', saveOrAsk)
        saveAwaited()
      })
    },
    /**
     * Runs a step that brings another device's data into the state. It finds the state up to date with what the user and
     * other windows have changed; what it changes is stored at once, and is no edit. False when this window may not write.
     */
    takeIn(step: () => void): boolean {
      if (!dataLoaded || !memory.ticket?.live || !mayWrite()) return false
      saveAndTell()
      const turn = turnOfOthers()
      if (slices.some(({ key }) => known.get(key)?.saved?.turn !== turn))
        for (const unit of unitsOf(slices)) takeOver(unit, store, known)
      const before = slices.map(slice => slice.now())
      step()
      if (slices.some((slice, index) => slice.now() !== before[index])) {
        afterLoad()
        saveAndTell(false)
      }
      return true
    },
    /** What another window has written comes into the state like data from a sync. */
    takeOverKey(key: string) {
      // The tray window stores nothing, so it has nothing to add to what it shows.
      if (isTrayWindow())
        return loadPlanner(
          slices.filter(slice => slice.key === key),
          store,
          known,
        )
      // The store may be somebody else's by now.
      if (!mayWrite()) return
      const unit = unitsOf(slices).find(others => others.some(slice => slice.key === key))
      try {
        if (!unit || !takeOver(unit, store, known)) return
        // The key is empty now, and this window still knows what it held.
        setUndoToast(dataSetAside)
        save()
      } catch (error) {
        console.error('Error reading data of another window:', key, error)
      }
    },
  })

  useLayoutEffect(() => {
    memory.ticket = takeWriteTicket(unsaved)
    loadData()
    return observeOtherWindows(({ key }) => takeOverKey(key))
  }, [memory, loadData, takeOverKey, unsaved])

  useLayoutEffect(() => {
    if (dataLoaded) saveChange()
  }, [dataLoaded, currentTime, ...slices.map(slice => slice.now())])

  useBeforeGone(saveAwaited)

  // A reload or a closed window would lose what the store has refused.
  useEffect(() => reportBusy(() => setUnsavedKeys.now().length > 0, true), [setUnsavedKeys])
  useLeaveQuestion(unsavedKeys.length > 0)

  return { loadData, saveData, takeIn, observeSaves, unsavedKeys }
}
