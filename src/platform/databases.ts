// What is too long for the local store, has to stay secret or is written by a worker stands in a database, which only its
// owner opens. Some phones keep the two keys of syncs in their shell instead.

/** All databases of the planner, each with its owner, what it holds, and when it is written. */
export const databaseNames = [
  // `accounts/agreedState.ts`: the state on which device and account last agreed. After each sync with the account.
  'hush-planner-agreed',
  // `backup/backupStore.ts`: backups on the device. As often as the user has chosen, and before a sync deletes much.
  'tolvane-auto-backups',
  // `calendars/feeds/calendarTexts.ts`: the last good text of each feed. When it was fetched.
  'tolvane-calendars',
  // `sync/crypto/fileKeySlot.ts`: the key of synced files. When a passphrase is taken.
  'tolvane-crypto',
  // `syncServer/keys/rootKeySlot.ts`: the key of the sync server's rows. When a passphrase is taken.
  'tolvane-db-crypto-db',
  // `syncServer/engine/baseline.ts`: the text of each row on which device and server last agreed. In each round with news.
  'tolvane-db-sync',
  // `backup/keptFolder.ts`: the folder for backups. When the user chooses it.
  'tolvane-folder-backup',
  // `intents/keys/intentKeys.ts`: the keys of the sibling apps' events. When a passphrase is taken.
  'tolvane-intents-crypto',
  // `intents/receive/handledEvents.ts`: which events this device has dealt with, and which still wait. After each.
  'tolvane-intents-handled',
  // `intents/deliver/outbox.ts`: events on their way out. When one is made, and whenever a way has taken or refused it.
  'tolvane-intents-outbox',
  // `platform/latestTexts.ts`: what the local store held when it was last written. A moment after each write.
  'tolvane-latest-texts',
  // `obsidian/access/vaultAccess.ts`: the folder of the notes vault. When the user chooses it.
  'tolvane-obsidian',
  // `obsidian/pass/agreement.ts`: the texts on which notes and planner last agreed. In each round with news.
  'tolvane-obsidian-agreement',
  // `ruza/ledger/ledgerDatabase.ts`: the list of all Dos, during a restore also the next one. With each Do that is
  // recorded, changed or synced.
  'tolvane-ruza',
  // `platform/secrets.ts`: the key that seals passwords in the local store. Once, for the first of them.
  'tolvane-secrets',
  // `todoist/client/catalogStore.ts`: tasks, projects and labels of the Todoist account. When any has changed there.
  'tolvane-todoist',
] as const

/** Whatever opens a database takes one of these: so none is forgotten when everything is erased. */
export type DatabaseName = (typeof databaseNames)[number]
