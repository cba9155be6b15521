/*
 * Shows whether a further file has been chosen for direct access, and offers two buttons whose
 * meaning depends on that. The table gives each kind its hint and its transport functions, and the
 * state hook tells what is configured. A press hands the function to `act`, which the parent owns,
 * so that one busy flag can cover several cards.
 */
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { directAccessTransport as transport } from '../snapshot/directAccess/transport'
import { useDirectAccessState } from '../snapshot/directAccess/useDirectAccessState'
import type { Acting } from './useActing'

/**
 * The functions are taken off the transport and later called by themselves, so they can't rely on
 * `this`. The keys are also parts of translation keys and the names in the direct access state.
 */
const kinds = {
  roster: {
    hint: 'directAccess.iosRosterHint',
    pick: transport.pickUsersFile,
    create: transport.createUsersFile,
    forget: transport.forgetUsersFile,
  },
  events: {
    hint: 'directAccess.iosEventsHint',
    pick: transport.pickEventsFile,
    create: transport.createEventsFile,
    forget: transport.forgetEventsFile,
  },
} as const

/** A file beside the shared one, where the user has to choose each by itself. */
export function SideFile({ kind, isBusy, act }: Acting & { kind: keyof typeof kinds }) {
  const { t } = useTranslation()
  const file = useDirectAccessState()[kind]
  // Without a state for this kind, there is no file to choose and the card stays away.
  if (!file) return null
  const { hint, pick, create, forget } = kinds[kind]
  return (
    <div className="grid grid-cols-1 gap-3">
      <div>
        <p className="wrap-anywhere">
          {file.configured
            ? t(`directAccess.${kind}Chosen`, { name: file.name ?? '' })
            : t(`directAccess.${kind}NotChosen`)}
        </p>
        <p className="text-sm text-soft">{t(hint)}</p>
      </div>
      <div className="flex flex-wrap gap-3">
        <Button aria-disabled={isBusy} onClick={() => act(pick)}>
          {t(file.configured ? `directAccess.${kind}Change` : `directAccess.${kind}Choose`)}
        </Button>
        <Button aria-disabled={isBusy} onClick={() => act(file.configured ? forget : create)}>
          {t(file.configured ? `directAccess.${kind}Forget` : `directAccess.${kind}Create`)}
        </Button>
      </div>
    </div>
  )
}
