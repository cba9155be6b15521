/*
 * Draws the help dialog from the project's addresses, the size of the local storage and the
 * version of the build. Sections whose addresses are missing are left out, and the checklist
 * switch and shortcuts button appear in the classic layout alone. The dialog's visibility lives in
 * the app context, so the buttons that lead on to the shortcuts or the storage breakdown close it
 * themselves before they open the next view.
 */
import { ChevronRight, TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { pageParameters, useAppContext } from '../core'
import { appVersionName } from '../lib/appVersion'
import { formatByteSize } from '../lib/byteSize'
import { formatDateForLocale } from '../lib/localeText'
import { isNativeShell } from '../platform/bridges'
import { projectPages } from '../platform/projectPages'
import { isNearlyFull, measureLocalStorage } from '../platform/storageSize'
import { Button } from '../ui/Button'
import { Dialog } from '../ui/Dialog'
import { KeyCap } from '../ui/KeyCap'
import { OutsideLink } from '../ui/OutsideLink'
import { Switch } from '../ui/Switch'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import { PersistenceWarning } from './PersistenceWarning'

const { documentation, supportMail, issues, privacyPolicy, termsOfUse } = projectPages
/**
 * Vite puts this value in at build time; a build without the variable leaves it undefined.
 */
const buildTime: string | undefined = import.meta.env.VITE_BUILD_TIME

/** Where to read on and whom to ask, how full the storage is, and which version this is. */
export function HelpDialog() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setShowHelpModal } = useAppContext()
  // Stays undefined without a build time. The footer filters out empty parts before joining, so
  // the version then stands alone, with no dot after it.
  const builtAt =
    buildTime && formatDateForLocale(new Date(buildTime), { dateStyle: 'medium', timeStyle: 'short' }, language)
  return (
    <Dialog
      letsKeysPass
      title={t('app.helpFeedback')}
      closeLabel={t('common.close')}
      onClose={() => setShowHelpModal(false)}
    >
      <div className="grid gap-5">
        {documentation && (
          <Section title={t('app.documentation')}>
            <PageLink address={documentation}>{documentation.replace(/^https?:\/\/|\/$/g, '')}</PageLink>
          </Section>
        )}
        {(supportMail || issues) && (
          <Section title={t('app.contactIssues')}>
            {supportMail && (
              <a href={`mailto:${supportMail}`} className="text-accent underline underline-offset-2">
                {supportMail}
              </a>
            )}
            <PageLink address={issues}>{t('app.reportIssue')}</PageLink>
          </Section>
        )}
        {(privacyPolicy || termsOfUse) && (
          <Section title={t('app.legal')}>
            <PageLink address={privacyPolicy}>{t('onboarding.privacyPolicy')}</PageLink>
            <PageLink address={termsOfUse}>{t('onboarding.termsOfUse')}</PageLink>
          </Section>
        )}
        {pageParameters.layout === 'classic' && <ChecklistSwitch />}
        <StorageLine />
        {!isNativeShell() && <PersistenceWarning />}
        <footer className="flex flex-wrap items-center justify-between gap-3 text-sm text-soft">
          {[`v${appVersionName}`, builtAt].filter(Boolean).join(' · ')}
          {pageParameters.layout === 'classic' && <ShortcutsButton />}
        </footer>
      </div>
    </Dialog>
  )
}

/**
 * Knows nothing of whether its children draw anything, so the caller checks first that at least
 * one address is there; otherwise a bare heading would remain.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid justify-items-start gap-1">
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
)

/**
 * A missing address is passed back as it is, and React draws nothing for undefined or an empty
 * string. That lets a section with two links show just the one it has.
 */
const PageLink = ({ address, children }: { address?: string; children: ReactNode }) =>
  address && (
    <OutsideLink href={address} className="text-accent">
      {children}
    </OutsideLink>
  )

/** The calm layout has no keys to tell of. */
function ShortcutsButton() {
  const { t } = useTranslation()
  const { setShowHelpModal, toggleShortcutHelp } = useAppContext()
  return (
    <Button
      look="text"
      onClick={() => {
        // Both changes belong to one click: without the first, the help dialog would still be open
        // along with the shortcuts.
        setShowHelpModal(false)
        toggleShortcutHelp()
      }}
    >
      <KeyCap>?</KeyCap> {t('app.shortcutsLink')}
    </Button>
  )
}

/** The only way back to the first steps, once they have been dismissed. */
function ChecklistSwitch() {
  const { t } = useTranslation()
  // The stored value is the opposite of what the switch shows: switched on means not dismissed, so
  // both `checked` and `onChange` negate it. Forgetting one of the two would make the switch work
  // backwards.
  const { gettingStartedDismissed, setGettingStartedDismissed } = useAppContext()
  return (
    <Switch
      label={t('app.gettingStartedChecklist')}
      hint={t('app.gettingStartedChecklistHint')}
      checked={!gettingStartedDismissed}
      onChange={isShown => setGettingStartedDismissed(!isShown)}
    />
  )
}

/** Leads to what fills it. */
function StorageLine() {
  const { t } = useTranslation()
  const { setShowHelpModal, setShowStorageBreakdown } = useAppContext()
  // The function itself is passed, not its result, so the storage is measured once when this line
  // is first drawn and not on each later render. The figure therefore stays the same while the
  // dialog is open, even if something is stored meanwhile.
  const [{ totalBytes }] = useState(measureLocalStorage)
  // Decides both the colour and the warning sign, from the same total that the text shows.
  const isWarning = isNearlyFull(totalBytes)
  return (
    <button
      type="button"
      onClick={() => {
        // The help dialog gives way to the breakdown, so closing the breakdown doesn't lead back
        // here.
        setShowHelpModal(false)
        setShowStorageBreakdown(true)
      }}
      className={`-mx-3 flex min-h-touch items-center gap-2 rounded-md px-3 hover:bg-well ${isWarning ? 'text-gold' : 'text-soft'}`}
    >
      {isWarning && <TriangleAlert size={18} />}
      {t('app.localStorageUsed', { used: formatByteSize(totalBytes) })}
      <ChevronRight size={18} className="ml-auto" />
    </button>
  )
}
