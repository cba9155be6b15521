// npm run start:account    the planner with accounts, kept by a stand-in for the hosted service on this machine

import { accountPage, buildAccountPage, standInPort } from './accountPage.mjs'
import { installPackages } from './install.mjs'

async function serve() {
  const { register } = await import('tsx/esm/api')
  register()
  const { startStandIn } = await import('../hosted/standIn.ts')
  const { startServer } = await import('../server/server.ts')
  await startStandIn(standInPort)
  const server = await startServer(accountPage, Number(process.env.PORT ?? 4174))
  console.log(`The planner is open at http://127.0.0.1:${server.address().port}, its accounts until you end this`)
}

if (installPackages() && buildAccountPage()) await serve()
else process.exitCode = 1
