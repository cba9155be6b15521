import type { Plugin, Rolldown } from 'vite'

/** What `fetchFirstScreens` in src/app/shown/AppShell.tsx asks for in a browser. */
const firstScreens = {
  calm: ['HushShell'],
  classic: ['ClassicShell', 'TaskEditor', 'SpotlightModal', 'DailyNoteModal', 'BucketList'],
}

/** Has the page document ask for the files of its layout, so that they travel beside the program and not after it. */
export const preloadLayout = (): Plugin => ({
  name: 'preload-layout',
  apply: 'build',
  transformIndexHtml(html, { bundle = {} }) {
    const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
    const filesOf = (screens: string[]) => {
      const needed = new Set<Rolldown.OutputChunk>(chunks.filter(chunk => screens.includes(chunk.name)))
      for (const { imports } of needed)
        for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk)
      return JSON.stringify([...needed].map(chunk => `/${chunk.fileName}`).filter(file => !html.includes(file)))
    }
    // Ahead of the style sheet: a script behind it would wait for it.
    return html.replace(
      '<script type="module"',
      `<script>
      for (const href of new URLSearchParams(location.search).get('layout') === 'classic'
        ? ${filesOf(firstScreens.classic)}
        : ${filesOf(firstScreens.calm)})
        document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }))
    </script>
    $&`,
    )
  },
})
