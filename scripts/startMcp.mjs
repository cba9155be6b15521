// npm run start:mcp    the planner, and a way in for assistants on this computer

import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'

// That of npm start: the browser keeps other plans for each port.
const port = Number(process.env.PORT ?? 4173)

async function serve() {
  const { register } = await import('tsx/esm/api')
  register()
  const { startWithAssistants } = await import('../server/mcp/start.ts')
  const { address } = await startWithAssistants({ pageFolder: 'dist', port, folder: 'mcp-data' })
  console.log(`The planner is open at ${address}
What assistants may do is set at ${address}/?layout=classic, in the settings under "Local Integrations"`)
}

if (installPackages() && buildPage()) {
  await serve().catch(error => {
    if (error.code !== 'EADDRINUSE') throw error
    console.error(
      `The planner already runs at http://127.0.0.1:${port}. End that first: at another port there are no plans.`,
    )
    process.exit(1)
  })
} else process.exitCode = 1
