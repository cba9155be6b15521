/*
 * Shows the list of time frames or, in its place, the editor for one of them. Which of the two is
 * decided by edited, a value the parent owns: rows and buttons call edit with a frame or with
 * 'new', and closing the editor calls it with null. The list sits in tabs beside the smart
 * schedule for those who may ask the AI for it, and stands alone otherwise. Both the list and the
 * tabs read the feature context, so a change there shows without passing through the props.
 */
import { Frame as FrameIcon, Plus } from 'lucide-react'
import { mayAskAi, SmartSchedulePanel } from '../../ai'
import { useAppContext, useFeatureContext } from '../../core'
import type { Frame } from '../../lib/busyTime'
import { dayAtNoon } from '../../lib/civilDate'
import { monthAndDay, weekdayName } from '../../lib/dateLabels'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useLanguage } from '../../ui/useLanguage'
import { useOpenerFocus } from '../../ui/useOpenerFocus'
import { useTranslation } from '../../ui/useTranslation'
import { HouseholdBar, useLookEnd } from '../HouseholdBar'
import { FrameEditor } from './FrameEditor'
import { isFrameOver } from './frameRules'

/** What the editor shows; null for the list. */
export type EditedFrame = Frame | 'new' | null

/**
 * Gives the key of a translation, not the title itself. 'new' has to be asked for first, because
 * as a non-empty string it would otherwise pass for an existing frame.
 */
export function managerTitle(edited: EditedFrame) {
  if (edited === 'new') return 'frames.newFrame'
  return edited ? 'frames.editFrame' : 'frames.title'
}

interface FrameManagerProps {
  edited: EditedFrame
  edit(frame: EditedFrame): void
}

/** All time frames, and the form for one of them. */
export function FrameManager({ edited, edit }: FrameManagerProps) {
  const { isMobile } = useAppContext()
  useLookEnd()
  // Leads back to the list and leaves the manager open.
  const close = () => edit(null)
  // Applies just while the editor is open on a mobile layout, where closing means going back to
  // the list. With the list showing, edited is null and the hook is told that nothing is open.
  useHistoryBackClose({ open: isMobile && edited !== null, key: 'frameEditor', onClose: close })
  return (
    <div {...useOpenerFocus(edited !== null)}>
      {edited ? (
        <FrameEditor frame={edited === 'new' ? undefined : edited} onClose={close} />
      ) : (
        <FrameTabs edit={edit} />
      )}
    </div>
  )
}

/** Whoever has no AI sees the frames alone. */
function FrameTabs({ edit }: Pick<FrameManagerProps, 'edit'>) {
  const { t } = useTranslation()
  const { aiConfig, framesModalTab, setFramesModalTab, setShowFramesModal } = useFeatureContext()
  // Comes before framesModalTab is looked at, so a 'schedule' still chosen there cannot hide the
  // list from someone who has no such tab.
  if (!mayAskAi(aiConfig, 'smartScheduling')) return <FrameList edit={edit} />
  return (
    <div className="grid grid-cols-1 gap-4">
      <ChoiceBar
        look="tabs"
        label={t('frames.title')}
        choices={[
          { value: 'frames', label: t('frames.tabMyFrames') },
          { value: 'schedule', label: t('frames.tabSmartSchedule') },
        ]}
        value={framesModalTab}
        onChange={setFramesModalTab}
      />
      {framesModalTab === 'frames' ? (
        <FrameList edit={edit} />
      ) : (
        <SmartSchedulePanel feature="smartScheduling" onApplied={() => setShowFramesModal(false)} />
      )}
    </div>
  )
}

function FrameList({ edit }: Pick<FrameManagerProps, 'edit'>) {
  const { t } = useTranslation()
  const { today } = useAppContext()
  const { gtdFrames, hasOwner, managedBy, hrViewUserSyncId, claimUnownedFrames, aiConfig } = useFeatureContext()
  // Frames that are over by today drop out of the list but remain in gtdFrames. The rest must also
  // be managed by the person being viewed.
  const shown = gtdFrames.filter(frame => !isFrameOver(frame, today) && managedBy(frame, hrViewUserSyncId))
  // Made once and put into both returns below, so that frames without an owner can be claimed even
  // when this person's list is empty. Whether there are such frames is asked of all of gtdFrames,
  // not of the shown ones: one that is left out of the list still counts.
  const household = (
    <HouseholdBar
      label={t('frames.forOwner')}
      hint={t('frames.unassignedHint')}
      claimLabel={t('routines.claim')}
      hasUnowned={gtdFrames.some(frame => !hasOwner(frame))}
      onClaim={claimUnownedFrames}
    />
  )
  // The empty list has its own button for a new frame, and its text mentions smart scheduling just
  // to those who may use it.
  if (!shown.length) {
    return (
      <>
        {household}
        <div className="grid justify-items-center gap-3 py-8 text-center">
          <FrameIcon size={40} strokeWidth={1.5} className="text-soft" />
          <h3 className="text-lg font-semibold">{t('frames.noFramesTitle')}</h3>
          <p className="max-w-sm text-soft">
            {t(mayAskAi(aiConfig, 'smartScheduling') ? 'frames.noFramesDesc' : 'onboarding.interactingFrames')}
          </p>
          <Button look="primary" onClick={() => edit('new')}>
            {t('frames.createFrame')}
          </Button>
        </div>
      </>
    )
  }
  return (
    <div className="grid grid-cols-1 gap-3">
      {household}
      <ul className="grid grid-cols-1 gap-2">
        {shown.map(frame => (
          <li key={frame.id}>
            <FrameRow frame={frame} onOpen={() => edit(frame)} />
          </li>
        ))}
      </ul>
      <button
        type="button"
        onClick={() => edit('new')}
        className="flex min-h-touch items-center justify-center gap-2 rounded-md border border-edge border-dashed font-medium text-accent transition-colors hover:bg-accent-well"
      >
        <Plus size={18} />
        {t('frames.addFrame')}
      </button>
    </div>
  )
}

function FrameRow({ frame, onOpen }: { frame: Frame; onOpen(): void }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, today } = useAppContext()
  // A frame without an energy level is taken as medium, and medium is not written out, so such a
  // row ends with its days. The color is a class name and is appended to those of the dot.
  const { label, color, start, end, days, singleDate, enabled, energyLevel = 'medium' } = frame
  // A single date wins over the weekdays, as in the editor. Without one, days such as [1, 3]
  // become two short weekday names, joined by the comma of the language.
  const when = singleDate
    ? monthAndDay(singleDate, 'short', language, dayAtNoon(today))
    : days.map(day => weekdayName(day, 'short', language)).join(t('common.comma'))
  return (
    <button
      type="button"
      onClick={onOpen}
      className={`flex w-full items-start gap-3 rounded-md border bg-surface px-4 py-2.5 text-left transition-colors hover:bg-well ${enabled ? '' : 'text-soft'}`}
    >
      <span className={`mt-1.5 size-3.5 shrink-0 rounded-full ring-1 ring-edge/50 ${color}`} />
      <span className="min-w-0 grow">
        <span className="flex flex-wrap items-center gap-x-2">
          <span className="font-medium wrap-anywhere">{label}</span>
          {singleDate && <Badge>{t('frames.oneTime')}</Badge>}
          {!enabled && <Badge>{t('frames.frameOff')}</Badge>}
        </span>
        <span className="block text-sm text-soft">
          {formatTime(start)} – {formatTime(end)} · {when}
          {energyLevel !== 'medium' && ` · ${t(`frames.${energyLevel}Energy`)}`}
        </span>
      </span>
    </button>
  )
}

const Badge = ({ children }: { children: string }) => (
  <span className="rounded-full bg-well px-2 text-xs/5 text-soft">{children}</span>
)
