/*
 * Runs a program of this machine as a local HTTP server for the length of a test. A fresh
 * temporary folder and a free port go to `prepare`, whose answer becomes the program's arguments.
 * The caller gets the address once it answers, and must call `stop` to end the program and delete
 * the folder.
 */
import { spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'

const freePort = () =>
  new Promise<number>(resolve => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address() as { port: number }
      server.close(() => resolve(port))
    })
  })

/** Starts a program of this machine in a folder and on a port of its own; `prepare` answers its arguments. */
export async function startInstalled(program: string, prepare: (folder: string, port: number) => Promise<string[]>) {
  const folder = await mkdtemp(join(tmpdir(), 'server-'))
  const port = await freePort()
  const server = spawn(program, await prepare(folder, port), { stdio: 'ignore' })
  const address = `http://127.0.0.1:${port}`
  const isUp = () => fetch(address).then(Boolean, () => false)
  // An error status counts as up, too; a program that exits with a code ends the wait.
  while (server.exitCode === null && !(await isUp())) await pause(50)
  return {
    address,
    async stop() {
      // Listens before the signal goes out, or a quick exit could be missed.
      const ended = new Promise(resolve => server.once('exit', resolve))
      if (server.kill()) await ended
      await rm(folder, { recursive: true })
    },
  }
}
