/*
 * Redraws a React component whenever the connection replaces its status record.
 */
import { useSyncExternalStore } from 'react'
import { directAccessTransport } from './transport'

export const useDirectAccessState = (transport = directAccessTransport) =>
  useSyncExternalStore(transport.subscribe, transport.getSnapshot)
