/*
 * Draws the welcome as a row of pages in a layer: a greeting, one page for each step that has
 * something to tell, and a closing page with the ways into the planner. A single step number
 * decides which page is seen, and the phone and the desk differ in their list of steps, their look
 * and where that number is kept. Every way out, be it Skip, closing the layer or a button on the
 * last page, ends in setShowWelcome(false). What a page tells comes as data from the step lists,
 * filtered against the contexts at the time of drawing.
 */
import { type ReactNode, useState } from 'react'
import { useAppContext, useContexts, useSyncContext } from '../../core'
import { projectPages } from '../../platform/projectPages'
import { BrandWordmark } from '../../ui/BrandWordmark'
import { Button } from '../../ui/Button'
import { KeyCap } from '../../ui/KeyCap'
import { Layer } from '../../ui/Layer'
import { OutsideLink } from '../../ui/OutsideLink'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { RestoreChoices } from './RestoreChoices'
import { deskSteps, phoneSteps, type WelcomeLine, type WelcomeStep } from './welcomeSteps'

/** Shows somebody new around. It can be left at any moment. */
export function Welcome() {
  const { isMobile } = useAppContext()
  return isMobile ? <PhoneWelcome /> : <DeskWelcome />
}

/**
 * Takes its step from the app context, so the page reached outlives this component when it is
 * unmounted.
 */
function PhoneWelcome() {
  const { mobileWelcomeStep, setMobileWelcomeStep, setShowWelcome } = useAppContext()
  // Closes the whole welcome from whichever page is shown; it does not go back by one step.
  useHistoryBackClose({ key: 'welcome', onClose: () => setShowWelcome(false) })
  return (
    <WelcomeFrame
      steps={phoneSteps}
      step={mobileWelcomeStep}
      setStep={setMobileWelcomeStep}
      backdrop="flex bg-surface"
      panel="w-full pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)]"
    />
  )
}

function DeskWelcome() {
  // Kept here alone: each mount begins with the greeting, and when the window turns mobile this
  // component, with its step, gives way to PhoneWelcome.
  const [step, setStep] = useState(0)
  return (
    <WelcomeFrame
      steps={deskSteps}
      step={step}
      setStep={setStep}
      backdrop="grid place-items-center bg-backdrop p-6"
      panel="h-[min(52rem,90dvh)] w-full max-w-2xl rounded-xl bg-surface shadow-float"
    />
  )
}

interface WelcomeFrameProps {
  steps: WelcomeStep[]
  /**
   * 0 is the greeting, 1 to steps.length are the told steps, and steps.length + 1 is the closing
   * page.
   */
  step: number
  setStep(step: number): void
  /**
   * The backdrop gets just these classes, while those of the panel are added to a common set that
   * makes it a column.
   */
  backdrop: string
  panel: string
}

function WelcomeFrame({ steps, step, setStep, backdrop, panel }: WelcomeFrameProps) {
  const { t } = useTranslation()
  const { setShowWelcome } = useAppContext()
  const close = () => setShowWelcome(false)
  // Number of the closing page, not a count of pages. With the six steps of the desk it is 7, so
  // the pages run from 0 to 7 and eight dots are drawn.
  const last = steps.length + 1
  // Shifted by one because the greeting takes 0: step 1 shows steps[0]. At both ends the index
  // lies outside the array and gives undefined.
  const told = steps[step - 1]
  // The greeting must be tested first, since `told` is undefined there as well as on the closing
  // page. A step beyond the last one would also show the closing page.
  const pages: ReactNode = step === 0 ? <Greeting /> : told ? <Told {...told} /> : <Ready onStart={close} />
  // The page sits in an element keyed by the step, so each change of step mounts it afresh: the
  // scroll position starts at the top and the appearing animation plays again. Without the key, a
  // long page that was scrolled down could leave the next one scrolled, too.
  return (
    <Layer
      level={50}
      aria-label={t('onboarding.welcomeTitle')}
      onClose={close}
      closesOnBackdrop={false}
      backdrop={{ className: backdrop }}
      className={`flex animate-appear flex-col ${panel}`}
    >
      <p className="flex justify-center gap-2 pt-6" role="status">
        <span className="sr-only">{t('onboarding.step', { n: step + 1 })}</span>
        {Array.from({ length: last + 1 }, (_, index) => (
          <span
            key={index}
            className={`h-1.5 rounded-full transition-[width] ${index === step ? 'w-6 bg-accent' : 'w-1.5 bg-line'}`}
          />
        ))}
      </p>
      <div key={step} className="flex min-h-0 grow animate-appear flex-col overflow-y-auto px-8 py-6">
        <div className="m-auto w-full max-w-xl">{pages}</div>
      </div>
      {/* Beside large text, Back and Next stand below. */}
      <div className="flex flex-wrap items-center border-t px-4 py-3">
        <Button look="text" onClick={close}>
          {t('common.skip')}
        </Button>
        <div className="ml-auto flex flex-wrap justify-end gap-2">
          {step > 0 && <Button onClick={() => setStep(step - 1)}>{t('common.back')}</Button>}
          {step < last && (
            <Button look="primary" onClick={() => setStep(step + 1)}>
              {t('common.next')}
            </Button>
          )}
        </div>
      </div>
    </Layer>
  )
}

function Greeting() {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  // While this is set, the line about local storage is left out here, as is the button for cloud
  // sync on the closing page.
  const { isCloudSyncResting } = useSyncContext()
  // Either address may be missing. The dot between the links needs both, and with neither the
  // paragraph stays empty and its `empty:hidden` class takes it out of the layout.
  const { privacyPolicy, termsOfUse } = projectPages
  return (
    <div className="grid justify-items-center gap-4 text-center text-balance">
      <BrandWordmark className="text-4xl" />
      <h2 className="text-xl font-semibold">
        {t(isMobile ? 'onboarding.welcomeTitle' : 'onboarding.welcomeSubtitle')}
      </h2>
      {!isCloudSyncResting && <p className="text-soft">{t('onboarding.welcomeLocal')}</p>}
      {!isMobile && <p className="text-soft">{t('onboarding.welcomeTour')}</p>}
      <RestoreChoices />
      <p className="flex flex-wrap justify-center gap-x-2 text-sm text-accent empty:hidden">
        {privacyPolicy && <OutsideLink href={privacyPolicy}>{t('onboarding.privacyPolicy')}</OutsideLink>}
        {privacyPolicy && termsOfUse && ' · '}
        {termsOfUse && <OutsideLink href={termsOfUse}>{t('onboarding.termsOfUse')}</OutsideLink>}
      </p>
    </div>
  )
}

function Told({ title, Icon, intro, lines, hint }: WelcomeStep) {
  const { t } = useTranslation()
  // All contexts are handed on whole, so that a line's condition can look at whichever feature it
  // depends on.
  const contexts = useContexts()
  // A line without a condition is always told. Asking just for `when` lets the same test serve the
  // hint, which has no other members of a line but its text.
  const isTold = ({ when }: Pick<WelcomeLine, 'when'>) => !when || when(contexts)
  // Joins `text` and `more` in the manner of the present language, so that no separator has to be
  // written into the translations.
  const list = new Intl.ListFormat(useLanguage(), { style: 'narrow', type: 'conjunction' })
  // A line has one lead at most: the key cap wins over the icon, and the dot stands in when there
  // is neither. Lines are keyed by their text, which must therefore be unique within a step.
  return (
    <div className="grid grid-cols-1 gap-5">
      <div className="grid justify-items-center gap-3 text-center">
        <span className="grid size-16 place-items-center rounded-full bg-accent-well text-accent">
          <Icon size={30} />
        </span>
        <h2 className="text-xl font-semibold">{t(title)}</h2>
        {intro && <p className="text-soft">{t(intro)}</p>}
      </div>
      <ul className="grid gap-3">
        {lines.filter(isTold).map(({ text, name, more, keyCap, Icon: Lead, icons = [] }) => (
          <li key={text} className="flex items-start gap-3">
            {keyCap ? (
              <span className="w-36 shrink-0 text-right">
                <KeyCap>{keyCap}</KeyCap>
              </span>
            ) : Lead ? (
              // Centred where the others have their dot.
              <Lead size={18} className="-mx-1.5 mt-1 shrink-0 text-accent" aria-hidden />
            ) : (
              <span className="mt-2.5 size-1.5 shrink-0 rounded-full bg-accent" />
            )}
            <span>
              {name && (
                <strong className="font-semibold">
                  {t(name)}
                  {t('common.colon')}
                </strong>
              )}
              {more ? list.format([t(text), t(more)]) : t(text)}
              {icons.map((LineIcon, index) => (
                <LineIcon key={index} size={16} className="mb-0.5 ml-1.5 inline text-soft" aria-hidden />
              ))}
            </span>
          </li>
        ))}
      </ul>
      {hint && isTold(hint) && <p className="text-center text-sm text-soft">{t(hint.text)}</p>}
    </div>
  )
}

function Ready({ onStart }: { onStart(): void }) {
  const { t } = useTranslation()
  const { openSettingsSection } = useAppContext()
  const { isCloudSyncResting } = useSyncContext()
  // The link shows the host alone, taken with new URL, which throws for a relative address: where
  // this is set, it has to be absolute.
  const { documentation } = projectPages
  return (
    <div className="grid justify-items-center gap-5 text-center">
      <BrandWordmark className="text-4xl" />
      <h2 className="text-xl font-semibold">{t('onboarding.allSetTitle')}</h2>
      <Button look="primary" autoFocus onClick={onStart}>
        {t('onboarding.justGetStarted')}
      </Button>
      {!isCloudSyncResting && (
        <Button
          look="text"
          onClick={() => {
            // Both calls are needed: openSettingsSection unfolds the section and shows the
            // settings, but does not close the welcome.
            onStart()
            openSettingsSection('cloudSync')
          }}
        >
          {t('onboarding.setUpCloudSync')}
        </Button>
      )}
      {documentation && (
        <OutsideLink href={documentation} className="text-sm text-accent">
          {t('onboarding.exploreDocs', { host: new URL(documentation).host })}
        </OutsideLink>
      )}
    </div>
  )
}
