import { TriangleAlert } from 'lucide-react'
import type { UnportablePath } from '../notes/noteNames'

/** Files whose names don't reach every device. */
export function UnsafeVaultNamesNotice({ entries }: { entries: UnportablePath[] }) {
  if (entries.length === 0) return null
  const title =
    entries.length === 1
      ? '1 vault file has a name that may not sync to Windows or Android devices'
      : `${entries.length} vault files have names that may not sync to Windows or Android devices`
  return (
    <section aria-label={title} className="grid grid-cols-1 gap-2 rounded-md bg-gold/10 p-4 text-sm">
      <p className="flex gap-2 font-medium">
        <TriangleAlert size={18} className="shrink-0 text-gold" />
        {title}
      </p>
      <p>
        Tolvane no longer creates names like these, but it never renames existing notes: a rename breaks the links
        pointing at the note from the rest of the vault. To fix one, rename it inside Obsidian, which updates its
        backlinks.
      </p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it can be scrolled by keys */}
      <ul tabIndex={0} className="grid max-h-48 gap-2 overflow-y-auto">
        {entries.map(({ path, reason }) => (
          <li key={path}>
            <span className="font-mono break-all">{path}</span>
            <br />
            {reason}
          </li>
        ))}
      </ul>
    </section>
  )
}
