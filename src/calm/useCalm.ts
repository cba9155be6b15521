import { createMembers } from '../core'
import type { useCalmState } from './useCalmState'

/** What pages, forms and dialogs share. Each draws again only when a member that it takes has changed. */
export const [CalmProvider, useCalm] = createMembers<ReturnType<typeof useCalmState>>('Calm')
