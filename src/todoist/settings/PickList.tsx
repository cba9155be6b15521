/*
 * Draws a scrolling list of checkboxes from what is offered and what is chosen. The caller owns
 * the choice.
 */
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

interface PickListProps {
  /** What Todoist has now, name by key. */
  offered: Map<string, string>
  /**
   * Keys, which may be missing from offered.
   */
  chosen: string[]
  /**
   * Receives the whole new list, not the difference.
   */
  onChange(chosen: string[]): void
}

/** Projects or labels. One that is gone from Todoist stays as long as it is chosen. */
export function PickList({ offered, chosen, onChange }: PickListProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  // The key is all that is left to name it by. Once unticked it leaves the list and can't be
  // ticked again.
  const gone = chosen.filter(key => !offered.has(key)).map(key => [key, t('todoist.missing', { name: key })] as const)
  // Sorted by the shown text, so missing ones stand among the others.
  const entries = [...offered, ...gone].sort(([, one], [, other]) => one.localeCompare(other, language))
  return (
    <ul className="max-h-80 overflow-y-auto">
      {entries.map(([key, name]) => (
        <li key={key}>
          <label className="flex min-h-touch items-center gap-3 rounded-md px-2 hover:bg-well">
            <input
              type="checkbox"
              className="size-4 shrink-0 accent-accent"
              checked={chosen.includes(key)}
              onChange={({ target }) =>
                onChange(target.checked ? [...chosen, key] : chosen.filter(other => other !== key))
              }
            />
            <span className="min-w-0 py-1.5 wrap-anywhere">{name}</span>
          </label>
        </li>
      ))}
    </ul>
  )
}
