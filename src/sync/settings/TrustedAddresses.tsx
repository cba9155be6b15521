import { useEffect, useState } from 'react'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { listTrustedAddresses, revokeTrust } from './connectionChecks'

/** The servers in private networks that the user has allowed the desktop shell to reach. */
export function TrustedAddresses() {
  const { t } = useTranslation()
  const [origins, setOrigins] = useState<string[]>([])
  // A shell that doesn't answer leaves the list as it is.
  const load = () =>
    listTrustedAddresses().then(
      allowed => setOrigins(allowed.map(({ origin }) => origin)),
      () => {},
    )
  useEffect(() => {
    load()
  }, [])
  if (origins.length === 0) return null
  return (
    <section className="border-t pt-4">
      <p className="font-semibold">{t('sync.form.vaultTrustedHostsTitle')}</p>
      <ul className="ruled">
        {origins.map(origin => (
          <li key={origin} className="flex items-center gap-3">
            <span className="grow wrap-anywhere">{origin}</span>
            <Button look="text" onClick={() => revokeTrust(origin).then(load, load)}>
              {t('sync.form.vaultTrustedHostRemove')}
            </Button>
          </li>
        ))}
      </ul>
    </section>
  )
}
