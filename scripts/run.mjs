import { spawnSync } from 'node:child_process'

/** Runs a program in this terminal. Answers whether it succeeded. */
export const run = (command, ...args) => spawnSync(command, args, { stdio: 'inherit' }).status === 0

/** Runs the program of an installed package, named by its file there. */
export const runPackage = (file, ...args) => run(process.execPath, `node_modules/${file}`, ...args)
