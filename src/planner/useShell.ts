import { createMembers } from '../core'
import type { useShellState } from './useShellState'

/** What pages, forms and dialogs share. Each draws again only when a member that it takes has changed. */
export const [ShellProvider, useShell] = createMembers<ReturnType<typeof useShellState>>('Shell')
