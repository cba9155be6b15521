import { useTranslation } from '../../ui/useTranslation'
import { describeMcpError } from '../describeMcpError'

/** What the server has refused or failed to do. */
export function ErrorBox({ error }: { error: string }) {
  const { t } = useTranslation()
  return (
    <p role="alert" className="rounded-md border border-red px-4 py-2 text-sm text-red">
      {describeMcpError(t, error)}
    </p>
  )
}
