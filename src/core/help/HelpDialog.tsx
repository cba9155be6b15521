/*
 * Draws the help dialog from the project's addresses, the version and a measurement of local
 * storage. A section is left out when it has no address to show. Whether the dialog is open is
 * kept in the app context, so closing only sets that flag there. The warning about persistence
 * appears only outside the native shells, while the storage line is always drawn.
 */
import { TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { formatByteSize } from '../../lib/byteSize'
import { formatDateForLocale } from '../../lib/localeText'
import { isNativeShell } from '../../platform/bridges'
import { projectPages } from '../../platform/projectPages'
import { measureLocalStorage } from '../../platform/storageSize'
import { Dialog } from '../../ui/Dialog'
import { OutsideLink } from '../../ui/OutsideLink'
import { useLanguage } from '../../ui/useLanguage'
import { useAppContext } from '../contexts'
import { PersistenceWarning } from './PersistenceWarning'

const { documentation, supportMail, issues, privacyPolicy, termsOfUse } = projectPages
/**
 * Vite puts this value in while building, so it stays fixed for a given build and may be missing.
 */
const buildTime: string | undefined = import.meta.env.VITE_BUILD_TIME

/** Where to read on and whom to ask, how full the storage is, and which version this is. */
export function HelpDialog({ version }: { version: string }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setShowHelpModal } = useAppContext()
  // Without a build time this stays falsy, and `filter(Boolean)` in the last line drops it:
  // version 1.2.0 then reads "v1.2.0", with no dot after it.
  const builtAt =
    buildTime && formatDateForLocale(new Date(buildTime), { dateStyle: 'medium', timeStyle: 'short' }, language)
  return (
    <Dialog title={t('app.helpFeedback')} closeLabel={t('common.close')} onClose={() => setShowHelpModal(false)}>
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
            <PageLink address={issues}>Report an issue on GitHub</PageLink>
          </Section>
        )}
        {(privacyPolicy || termsOfUse) && (
          <Section title={t('app.legal')}>
            <PageLink address={privacyPolicy}>{t('onboarding.privacyPolicy')}</PageLink>
            <PageLink address={termsOfUse}>{t('onboarding.termsOfUse')}</PageLink>
          </Section>
        )}
        <StorageLine />
        {!isNativeShell() && <PersistenceWarning />}
        <p className="text-sm text-soft">{[`v${version}`, builtAt].filter(Boolean).join(' · ')}</p>
      </div>
    </Dialog>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid justify-items-start gap-1">
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
)

/**
 * Without an address the falsy value itself is returned, which React draws as nothing. That is why
 * the sections can pass an address on unchecked when only one of their two is known.
 */
const PageLink = ({ address, children }: { address?: string; children: ReactNode }) =>
  address && (
    <OutsideLink href={address} className="text-accent">
      {children}
    </OutsideLink>
  )

/**
 * 4,194,304 bytes, compared with the measured total. Exactly this many still counts as not nearly
 * full; one more byte turns the line gold and adds the triangle.
 */
const nearlyFull = 4 * 1024 * 1024

function StorageLine() {
  // The function is handed over uncalled, so React runs it for the first drawing only. The figure
  // then stays as it is while the dialog is open, and is measured anew when the line is next
  // mounted.
  const [{ totalBytes }] = useState(measureLocalStorage)
  const isNearlyFull = totalBytes > nearlyFull
  return (
    <p className={`flex items-center gap-2 ${isNearlyFull ? 'text-gold' : 'text-soft'}`}>
      {isNearlyFull && <TriangleAlert size={18} />}
      Local storage: {formatByteSize(totalBytes)} / ~5 MB
    </p>
  )
}
