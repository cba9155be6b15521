// npm run sync:devices                           lists the devices that may sync
// npm run sync:devices -- add "Ann's phone"      gives out a token for one more
// npm run sync:devices -- add "Bob's phone" new  the same for another household, which shares nothing with the first
// npm run sync:devices -- add "Vault" --notes    a token for the plugin in a notes vault, which opens no plans
// npm run sync:devices -- remove 2               withdraws a token

import { installPackages } from './install.mjs'
import { syncFolder } from './syncSettings.mjs'

const usage = 'npm run sync:devices -- [add "name" [account ID or new] [--notes] | remove number]'

function add(devices, app, name, wanted) {
  const accounts = devices.accounts()
  const account =
    wanted === 'new' ? devices.addAccount() : (wanted ?? (accounts.length === 1 ? accounts[0] : undefined))
  if (!accounts.includes(account) && wanted !== 'new') {
    console.error(accounts.length ? `Which account? ${accounts.join(', ')} or new` : 'Run npm run start:sync first.')
    return false
  }
  console.log(
    `Device token  ${devices.add(name, account, app)}\nAccount ID    ${account}\nThe token is shown only now.`,
  )
  return true
}

function list(devices) {
  const listed = devices.list()
  if (listed.length === 0) console.log('No device may sync.')
  for (const { id, name, account, app, lastSynced } of listed) {
    const time = lastSynced ? `last synced ${new Date(lastSynced).toLocaleString()}` : 'never synced'
    console.log(`${id}  ${name}  (account ${account}, ${app ? 'only a notes vault' : time})`)
  }
  return true
}

function remove(devices, number) {
  const isRemoved = devices.remove(Number(number))
  console.log(
    isRemoved ? 'This device can sync no more. What it has already stays on it.' : `There is no device ${number}.`,
  )
  return isRemoved
}

async function run(given) {
  const [command, ...values] = given.filter(value => value !== '--notes')
  const { register } = await import('tsx/esm/api')
  register()
  const { createDevices, notesApp } = await import('../server/sync/devices.ts')
  const { openStore } = await import('../server/sync/store.ts')
  const devices = createDevices(openStore(syncFolder))
  if (command === undefined) return list(devices)
  if (command === 'add' && values[0]) return add(devices, given.includes('--notes') ? notesApp : null, ...values)
  if (command === 'remove' && values[0]) return remove(devices, values[0])
  console.error(usage)
  return false
}

process.exitCode = installPackages() && (await run(process.argv.slice(2))) ? 0 : 1
