import { ensureFrontmatter } from '../grammar/frontmatter'

interface TemplateValues {
  title?: string
  date?: string
  goal?: string
  description?: string
}

export const fillNoteTemplate = (template: string | null | undefined, values: TemplateValues) =>
  (['title', 'date', 'goal', 'description'] as const).reduce(
    // A function, since "$&" in a title means itself.
    (text, name) => text.replace(new RegExp(`\\{\\{\\s*${name}\\s*\\}\\}`, 'gi'), () => values[name] ?? ''),
    template ?? '',
  )

/** The text of a new daily note. */
export function fillDailyNoteTemplate(template: string | null | undefined, date: string, path?: string | null): string {
  const title = path?.split('/').at(-1)?.replace(/\.md$/i, '') || date
  return ensureFrontmatter(fillNoteTemplate(template, { title, date }), date)
}
