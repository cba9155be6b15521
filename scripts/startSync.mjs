// npm run start:sync    the planner and the server that keeps a household's devices in step, at one address

import { resolve } from 'node:path'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { syncFolder } from './syncSettings.mjs'

const port = Number(process.env.PORT ?? 4175)
const host = process.env.HOST ?? '127.0.0.1'
const isThisMachine = ['127.0.0.1', '::1', 'localhost'].includes(host)

/** One that other devices reach, when it listens on all. */
function shownHost(ownAddresses) {
  const isOpen = ['0.0.0.0', '::'].includes(host)
  const outer = isOpen && ownAddresses().find(({ family, internal }) => family === 'IPv4' && !internal)
  return outer ? outer.address : host.includes(':') ? `[${host}]` : host
}

function showFirstDevice(devices, address) {
  const account = devices.addAccount()
  console.log(`
The sync settings of your first device ask for these:
  Vault URL     ${address}
  Device token  ${devices.add('First device', account)}
  Account ID    ${account}
The token is shown only now. Every other device gets its own: npm run sync:devices -- add "Ann's phone"

Each address has plans of its own: those that you made under npm start are still there. Connect that page first.
`)
}

async function serve() {
  // Has to come before the imports below: those are TypeScript files, which Node loads here
  // through tsx.
  const { register } = await import('tsx/esm/api')
  register()
  const { ownAddresses } = await import('../server/homeAddresses.ts')
  const { pageFiles } = await import('../server/pageFiles.ts')
  const { tokenLock } = await import('../server/relayLocks.ts')
  const { withRelays } = await import('../server/relays.ts')
  const { startSyncServer } = await import('../server/sync/syncServer.ts')
  const files = await pageFiles('dist')
  // The relays reach whatever this machine reaches: they are not for the whole network.
  const page = devices => (isThisMachine ? withRelays(files, tokenLock(devices)) : files)
  const { devices } = await startSyncServer({ folder: syncFolder, port, host, page })
  const address = `http://${shownHost(ownAddresses)}:${port}`
  console.log(`The planner and its sync server are at ${address}, their data in ${resolve(syncFolder)}`)
  // The account made here is what stops this at the next start, so the token is not printed again.
  if (devices.accounts().length === 0) showFirstDevice(devices, address)
}

if (installPackages() && buildPage()) {
  await serve().catch(error => {
    // Only a taken port gets a message of its own; any other error is thrown on and ends the
    // script with its stack.
    if (error.code !== 'EADDRINUSE') throw error
    console.error(`Port ${port} is taken. Your devices know the server by its port, so it takes no other by itself.`)
    process.exit(1)
  })
} else process.exitCode = 1
