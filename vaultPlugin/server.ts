import { requestUrl } from 'obsidian'
import { createVaultClient } from '../src/syncServer/client/vaultClient'
import type { VaultFetch } from '../src/syncServer/client/vaultFetch'
import type { Pairing } from './settings'

const timeoutMs = 60_000

/** No answer came. */
export class UnreachableError extends Error {}

/** The notes app's own way out: its page reaches no plain HTTP in the home network. It has no end by itself. */
const askServer: VaultFetch = async (url, request) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The server did not answer')), timeoutMs)
  })
  try {
    const { status, text } = await Promise.race([requestUrl({ url, ...request, throw: false }), timeout])
    return { ok: status >= 200 && status < 300, status, json: async () => JSON.parse(text) }
  } catch (error) {
    throw new UnreachableError('The sync server is out of reach', { cause: error })
  } finally {
    clearTimeout(timer)
  }
}

export const connect = ({ vaultUrl, deviceToken }: Pick<Pairing, 'vaultUrl' | 'deviceToken'>) =>
  createVaultClient({ vaultUrl, vaultToken: deviceToken, fetchImpl: askServer })
