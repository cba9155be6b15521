/*
 * Draws a box with one entry for each path it is given, along with the translated reason, and
 * nothing for an empty list; the paths serve as React keys, so each may occur only once.
 */
import { TriangleAlert } from 'lucide-react'
import { useTranslation } from '../../ui/useTranslation'
import { faultText, type UnportablePath } from '../../vaultText/notes/noteNames'

/** Files whose names don't reach every device. */
export function UnsafeVaultNamesNotice({ entries }: { entries: UnportablePath[] }) {
  const { t } = useTranslation()
  // Comes after the hook, which has to run on every drawing.
  if (entries.length === 0) return null
  // Serves as the visible heading and as the section's accessible name.
  const title = t('settings.obsidianUnsafeNames', { count: entries.length })
  return (
    <section aria-label={title} className="grid grid-cols-1 gap-2 rounded-md bg-gold/10 p-4 text-sm">
      <p className="flex gap-2 font-medium">
        <TriangleAlert size={18} className="shrink-0 text-gold" />
        {title}
      </p>
      <p>{t('settings.obsidianUnsafeNamesHint')}</p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it can be scrolled by keys */}
      <ul tabIndex={0} className="grid max-h-48 gap-2 overflow-y-auto">
        {entries.map(({ path, reason }) => (
          <li key={path}>
            <span className="font-mono break-all">{path}</span>
            <br />
            {faultText(t, reason)}
          </li>
        ))}
      </ul>
    </section>
  )
}
