/*
 * Shows one day as a dial that covers the page, and decides what feeds it, when its controls fade
 * and when it goes quiet. The shown day and the current minute come from the app context; the
 * day's items, the sky, the corners and the alarm are derived from them while rendering and handed
 * to DialFace. useActivity keeps the time of the last movement in a ref, and a check tied to the
 * minute reads it to go back to today or to enter ambient mode. Keys, swipes and buttons end in
 * the same few functions, which change the day in the shared context.
 */
import { Layers, Maximize2, Minimize2, Moon, X } from 'lucide-react'
import { type KeyboardEvent, type TouchEvent, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { holdReload, pageParameters, useAppContext, useCommands, useFeatureContext } from '../../core'
import { pressedKey } from '../../editing'
import { addDays, dayAtNoon, minuteOfDay, minutesToTime, toDateKey } from '../../lib/civilDate'
import { isTextTarget } from '../../lib/textTarget'
import { isAndroidShell } from '../../platform/bridges'
import { isMovable, type Task, taskWithId } from '../../tasks'
import { BrandWordmark } from '../../ui/BrandWordmark'
import { topPanel } from '../../ui/escapeStack'
import { afterPress } from '../../ui/heldPress'
import { IconButton } from '../../ui/IconButton'
import { Layer } from '../../ui/Layer'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { getDialAlarmWindow, readNextAlarm } from './alarm'
import { DialComplications } from './DialComplications'
import { type DialCommands, dialKeys } from './dialKeys'
import { trueSpan } from './dialTexts'
import { DialFace } from './face/DialFace'
import type { DialSky } from './face/SkyLayer'
import type { PopupItem } from './face/useDialSelection'
import { LayersMenu } from './LayersMenu'
import { readWeatherCoords } from './place'
import { moonSteps, peakUvIndex, sunBands, sunTimesForDate } from './sky'
import { useAmbient } from './useAmbient'
import { useCorners } from './useCorners'
import { useDialDay } from './useDialDay'
import { useFullScreen } from './useFullScreen'

/**
 * Counted from the last activity; after that the controls fade and the cursor hides.
 */
const chromeMs = 5000
/** After a look at another day, today comes back. */
const returnMs = 5 * 60_000
const activities = ['pointermove', 'pointerdown', 'pointerup', 'keydown', 'wheel', 'focusin']

interface DayDialScreenProps {
  /** In the planner beneath. */
  goToMoment(date: string, startTime: string | null): void
}

/** The day on a wall or beside a bed: quiet and dark, and there in the morning with the new day. */
export function DayDialScreen({ goToMoment }: DayDialScreenProps) {
  const { t } = useTranslation()
  const app = useAppContext()
  const feature = useFeatureContext()
  const { selectedDate, setSelectedDate, today, thisMinute, formatTime, getTasksForDate, weather } = app
  const { dialLayers, dialAmbient, dialAlarm, setShowDayDial, showDayDial } = feature
  const [isMenuOpen, setMenuOpen] = useState(false)
  const close = () => setShowDayDial(false)
  // The reload at midnight would end the full screen, and the browser gives it back only after a press.
  // On a wall, it stands for weeks: whoever is signed out there has to see it.
  useEffect(() => holdReload(false), [])
  useHistoryBackClose({ key: 'dayDial', onClose: close, coveredBy: '' })

  const date = toDateKey(selectedDate)
  const isToday = date === today
  // Null on another day, where the present minute has no place.
  const nowMin = isToday ? minuteOfDay(thisMinute) : null
  // The clock is asked at the moment of the call. Going through a date key drops the time of day,
  // so the shared date depends on the calendar day alone.
  const goToday = () => setSelectedDate(dayAtNoon(toDateKey(new Date())))
  // Steps from the value given to the updater, not from this render's date, so that two quick
  // steps add up: from the 10th, two steps forward lead to the 12th.
  const stepDay = (step: 1 | -1) => setSelectedDate(shown => dayAtNoon(addDays(toDateKey(shown), step)))

  const screen = useFullScreen()
  // Only the first render's value counts. A later change of showDayDial, while the dial is open,
  // must not alter what leaving ambient mode does.
  const [cameByItself] = useState(showDayDial === 'ambient')
  const ambient = useAmbient({
    startsOn: cameByItself || pageParameters.ambient,
    screen,
    // Ambient mode starts from today with the menu shut, whatever was shown before.
    onEnter() {
      goToday()
      setMenuOpen(false)
    },
    // A dial that opened by itself goes away as a whole; one opened by hand stays when ambient
    // mode ends.
    onLeave: () => cameByItself && close(),
  })
  // A second entry beside the dial's own, open only in ambient mode, with leave instead of close
  // as its answer.
  useHistoryBackClose({ open: ambient.isOn, key: 'dialAmbient', onClose: ambient.leave, coveredBy: '' })
  const [isAwake, lastActivity] = useActivity()
  const chromeVisible = isAwake && !ambient.isOn

  // Midnight passes while the dial hangs on the wall.
  const [knownToday, setKnownToday] = useState(today)
  // Only a dial that showed the old today moves along: if the 10th was shown, the 11th follows,
  // while a look at the 8th stays. knownToday has to be updated in both cases. Otherwise the
  // comparison would stay open, and stepping back to the 10th later would throw the user forward
  // at once.
  useEffect(() => {
    if (today === knownToday) return
    if (date === knownToday) setSelectedDate(dayAtNoon(today))
    setKnownToday(today)
  }, [today, knownToday, date, setSelectedDate])
  // A button with the focus can go with its day, and the dial's keys would be gone with it.
  useEffect(() => {
    // Browsers report the body as active once the focused element is removed. A focus that still
    // stands somewhere is left alone.
    if (document.activeElement === document.body) topPanel()?.focus({ preventScroll: true })
  }, [date])
  // An effect event sees the newest values without being a dependency, so the check runs on mount
  // and with each new minute, not on every change of day or mode. Waits are therefore rounded up
  // to a tick: another day left at 10:00:30 gives way to today at 10:06, since only four and a
  // half minutes have passed at 10:05.
  const onMinute = useEffectEvent(() => {
    const idleMs = Date.now() - lastActivity.current
    if (!isToday && idleMs >= returnMs) goToday()
    // The delay is stored in minutes, so 10 means 600,000 ms. A page in a hidden tab doesn't count
    // as idle, however long it has been left.
    const isIdle = idleMs >= dialAmbient.delayMin * 60_000 && document.visibilityState === 'visible'
    if (dialAmbient.auto && !ambient.isOn && isIdle) ambient.enter()
  })
  useEffect(() => onMinute(), [thisMinute])

  const onKeyDown = onDialKey({
    previousDay: () => stepDay(-1),
    nextDay: () => stepDay(1),
    today: goToday,
    fullScreen: screen.toggle,
    ambient: ambient.enter,
    layers: () => setMenuOpen(isOpen => !isOpen),
  })

  const day = useDialDay(date, isToday)
  const hours = weather?.hourlyByDate?.[date]
  // A null date switches the sky off without calling the hook conditionally. The UV peak is taken
  // from the day's weather even when the weather layer itself is hidden.
  const sky = useDialSky(dialLayers.solar ? date : null, peakUvIndex(hours))
  const corners = useCorners(date, day.dayTasks, isToday)
  // Read while rendering rather than kept in state, so each new minute asks the phone again. Null
  // outside the Android shell, with the setting off, or on any day but today.
  const alarm =
    isAndroidShell() && dialAlarm.on && isToday
      ? getDialAlarmWindow(thisMinute, readNextAlarm(), dialAlarm.fromMin)
      : null

  function openInPlanner(item: PopupItem) {
    // A start below zero belongs to the evening before. With -30, the day becomes the previous one
    // and the time (-30 + 1440) % 1440 = 1410, which is 23:30. All-day items have no start and
    // pass null as their time.
    const start = 'isAllDay' in item ? null : trueSpan(item).start
    const day = start !== null && start < 0 ? addDays(date, -1) : date
    // Searched on the day the item began, which may not be the day shown. Without a match, the
    // planner opens at the moment instead.
    const task = getTasksForDate(day).find(({ id }) => id === item.id)
    close()
    // A phone shows one thing at a time: the task itself, rather than its hour.
    const isTask = task && 'completable' in item && item.completable
    if (app.isMobile && isTask && isMovable(task)) return app.openMobileEditTask(task, false)
    goToMoment(day, start === null ? null : minutesToTime((start + 1440) % 1440))
  }
  const openTask = (task: Task) => {
    close()
    // The second argument tells whether the task is among the unscheduled ones. openInPlanner can
    // pass false, because its task was found on a day.
    app.openMobileEditTask(task, taskWithId(task.id, app.unscheduledTasks) !== undefined)
  }
  const cornerActions = useCommands({
    openTask,
    toggleTask: (task: Task) => app.toggleComplete(task.id),
    setHabitCount: feature.setHabitCount,
    incrementHabit: feature.incrementHabit,
  })
  // Closing peels off one state at a time: first ambient mode, then the full screen, and the dial
  // only when neither is on. useSwipes is a hook although it is called within the JSX, so no early
  // return may be put before this one.
  return (
    <Layer
      level={50}
      coversPage
      aria-label={t('shortcuts.dayDial')}
      onKeyDown={onKeyDown}
      onClose={ambient.isOn ? ambient.leave : screen.isFull ? screen.leave : close}
      // Its edge belongs to it.
      onSlip={() => ambient.isOn && ambient.leave()}
      backdrop={{ className: 'dark flex bg-[#0b0d12]! text-white! [color-scheme:dark] forced-color-adjust-none' }}
      className={`relative m-[3vmin] min-h-0 min-w-0 grow short:max-sm:overflow-y-auto transition-[translate] duration-5000 ease-in-out motion-reduce:transition-none ${chromeVisible ? '' : 'cursor-none within:cursor-none!'}`}
      style={{ translate: ambient.offset }}
      {...useSwipes(stepDay)}
    >
      <DialFace
        date={date}
        {...day}
        sky={sky}
        hourlyWeather={dialLayers.weather ? (hours ?? null) : null}
        alarm={alarm}
        now={formatTime(minutesToTime(minuteOfDay(thisMinute)))}
        words={{ t, formatTime, nowMin }}
        dayIsPast={date < today}
        use24HourClock={app.use24HourClock}
        chromeVisible={chromeVisible}
        isResting={ambient.isOn}
        onStepDay={stepDay}
        onGoToday={goToday}
        actions={{
          // Routines and tasks are completed through different contexts; the mere presence of
          // isRoutine tells them apart.
          toggleItem: item =>
            'isRoutine' in item ? feature.toggleRoutineCompletion(item.id) : app.toggleComplete(item.id),
          openItem: openInPlanner,
          startFocus:
            isToday && feature.focusModeAvailable
              ? () => {
                  close()
                  feature.enterFocusMode()
                }
              : undefined,
        }}
        // Ambient mode closes their dialog.
        corners={dialPx => (
          <DialComplications key={String(ambient.isOn)} items={corners} dialPx={dialPx} actions={cornerActions} />
        )}
      />
      <div
        className={`pointer-events-none absolute inset-x-0 top-0 flex items-start justify-between transition-opacity duration-500 ${chromeVisible ? '' : 'opacity-0'}`}
      >
        <BrandWordmark className="p-2 text-xl opacity-70 max-zoomed-phone:hidden" />
        <div className={`ml-auto flex touch-unscaled ${chromeVisible ? 'pointer-events-auto' : ''}`}>
          <IconButton label={t('dial.ambient')} onClick={ambient.enter}>
            <Moon size={20} />
          </IconButton>
          <IconButton label={t('dial.layersKey')} aria-expanded={isMenuOpen} onClick={() => setMenuOpen(!isMenuOpen)}>
            <Layers size={20} />
          </IconButton>
          {screen.isAvailable && (
            <IconButton
              label={t(screen.isFull ? 'dial.exitFullscreen' : 'dial.enterFullscreen')}
              onClick={screen.toggle}
            >
              {screen.isFull ? <Minimize2 size={20} /> : <Maximize2 size={20} />}
            </IconButton>
          )}
          <IconButton label={t('dial.close')} onClick={close}>
            <X size={20} />
          </IconButton>
        </div>
      </div>
      {isMenuOpen && <LayersMenu onClose={() => setMenuOpen(false)} />}
      {ambient.isOn && (
        // The press that ends it does nothing to what lies beneath.
        <div
          className="fixed -inset-8 z-dialog cursor-none"
          onPointerDown={() => afterPress(ambient.leave)}
          onWheel={ambient.leave}
        />
      )}
    </Layer>
  )
}

/** Worked out once a date and place. */
function useDialSky(date: string | null, peakUv: number | null): DialSky | null {
  // The place is read inside the memo, so that it isn't looked up on each render. The sun comes
  // first, because both the daylight bands and the moon steps are built on it. Without a date or a
  // place there is no sky at all.
  return useMemo(() => {
    const place = date ? readWeatherCoords() : null
    if (!date || !place) return null
    const sun = sunTimesForDate(date, place)
    return {
      sun,
      daylight: sunBands(date, place, sun, peakUv),
      moon: moonSteps(date, place, sun),
      southern: place.lat < 0,
    }
  }, [date, peakUv])
}

/** Whether somebody has moved lately, and when. */
function useActivity() {
  const [isAwake, setAwake] = useState(true)
  // A ref rather than state: pointer moves come in quick succession, and noting each must not
  // render the dial again.
  const last = useRef(Date.now())
  useEffect(() => {
    // Runs from the start, so the controls also fade when nobody touches anything after opening.
    // The last argument is what setAwake receives.
    let timer = window.setTimeout(setAwake, chromeMs, false)
    const note = () => {
      last.current = Date.now()
      // The press may lie on a button that isn't seen yet.
      afterPress(() => setAwake(true))
      // Each activity starts the wait afresh: events at 0 and 4 seconds let the controls fade at
      // 9.
      clearTimeout(timer)
      timer = window.setTimeout(setAwake, chromeMs, false)
    }
    // Before those who keep a key to themselves.
    const options = { capture: true, passive: true }
    for (const type of activities) document.addEventListener(type, note, options)
    return () => {
      clearTimeout(timer)
      // Listeners are matched by type, function and capture flag, so the same note and options
      // have to be given here as above.
      for (const type of activities) document.removeEventListener(type, note, options)
    }
  }, [])
  return [isAwake, last] as const
}

/** Not those pressed in what lies above the dial: React brings them here, too. */
const onDialKey = (commands: DialCommands) => (event: KeyboardEvent<HTMLElement>) => {
  const { target, currentTarget } = event
  const key = pressedKey(event) ?? ''
  // The first command found for the key wins; a key without one gives undefined and is left to the
  // browser.
  const command = dialKeys.flatMap(({ presses }) => presses[key] ?? [])[0]
  const isOwn = currentTarget.contains(target as Node) && !isTextTarget(target)
  if (!command || !isOwn || event.defaultPrevented) return
  event.preventDefault()
  // A held arrow key keeps turning days. Other commands run once per press, since repeats would
  // flip the menu or the full screen back and forth.
  if (!event.repeat || key.startsWith('Arrow')) commands[command]()
}

/** A finger that goes far enough sideways turns the day; not in what lies above the dial. */
function useSwipes(stepDay: (step: 1 | -1) => void) {
  const start = useRef<{ x: number; y: number } | null>(null)
  return {
    onTouchStart({ touches, target, currentTarget }: TouchEvent) {
      const finger = touches[0]
      const isOwn = currentTarget.contains(target as Node)
      // A second finger clears the start, so that a pinch never turns the day.
      start.current = finger && isOwn && touches.length === 1 ? { x: finger.clientX, y: finger.clientY } : null
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      // The lifted finger is listed in changedTouches; touches holds only those still down.
      const finger = changedTouches[0]
      if (!start.current || !finger) return
      const [dx, dy] = [finger.clientX - start.current.x, finger.clientY - start.current.y]
      // At least 60 px sideways, and one and a half times the way up or down: 90 across and 60
      // down turns the day, 80 across and 60 down doesn't. Moving left brings the next day.
      if (Math.abs(dx) >= 60 && Math.abs(dx) >= 1.5 * Math.abs(dy)) stepDay(dx < 0 ? 1 : -1)
    },
  }
}
