/** The edits that are not in the vault yet. */
export const waitingKey = 'tolvane-bridge-outbox'
