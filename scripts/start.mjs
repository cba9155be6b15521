/*
 * Installs the packages, then either hands over to Vite with --dev or builds the page and serves
 * dist itself. A step that fails ends the chain, and the exit code is 1.
 */
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

async function serveBuiltPage() {
  if (!buildPage()) return false
  const { register } = await import('tsx/esm/api')
  register()
  const { startServer } = await import('../server/server.ts')
  const port = Number(process.env.PORT ?? 4173)
  const server = await startServer('dist', port)
  const opened = server.address().port
  const address = `http://127.0.0.1:${opened}`
  console.log(`The planner is open in the language of your browser at ${address}/?layout=classic`)
  console.log(`and in Chinese, with its calm layout, at ${address}`)
  // With a PORT of 0 no particular port was asked for, so this notice is left out.
  if (port && opened !== port)
    console.log(`Port ${port} was taken. Each address has plans of its own: those of ${port} are not here.`)
  return true
}

const serve = process.argv.includes('--dev') ? () => runPackage('vite/bin/vite.js') : serveBuiltPage
process.exitCode = installPackages() && (await serve()) ? 0 : 1
