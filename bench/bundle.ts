import { build, type Rolldown } from 'vite'

/** A module of `bench/page` with all that it imports, as one script. */
export async function bundle(name: string): Promise<string> {
  const [result] = (await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { write: false, lib: { entry: `bench/page/${name}.ts`, formats: ['iife'], name: `${name}Module` } },
  })) as Rolldown.RolldownOutput[]
  return result?.output[0].code ?? ''
}
