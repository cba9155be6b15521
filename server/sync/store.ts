/*
 * Opens the server's SQLite database and brings its tables up to date. The schema runs at every
 * start and creates just what is absent, so a column that an existing table lacks needs a step of
 * its own after it. Numbers are handed out per account from `last_seq`, and the rows of entities
 * and intents carry them as `seq`.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, enhance } from '@photostructure/sqlite'

const schema = `
  -- Everything is in the one file at any time: a backup may hold no more than that.
  pragma journal_mode = truncate;
  -- Once a write is answered, it outlives a power cut.
  pragma synchronous = full;
  create table if not exists accounts (
    id text primary key,
    last_seq integer not null default 0,
    salt text
  ) strict;
  create table if not exists devices (
    -- Never given out twice, or a command typed again would withdraw another device.
    id integer primary key autoincrement,
    account text not null references accounts,
    name text not null,
    token_hash text not null unique,
    last_synced integer,
    -- The only app whose rows it may touch; null for all that the account has.
    app text
  ) strict;
  create table if not exists entities (
    account text not null references accounts,
    app text not null,
    id text not null,
    seq integer not null,
    envelope text not null,
    deleted_at integer,
    primary key (account, app, id)
  ) strict;
  create unique index if not exists entities_by_seq on entities (account, app, seq);
  create table if not exists intents (
    account text not null references accounts,
    event_id text not null,
    seq integer not null,
    envelope text not null,
    expires_at integer not null,
    stored_at integer not null,
    primary key (account, event_id)
  ) strict;
  create unique index if not exists intents_by_seq on intents (account, seq);
`

export type Store = ReturnType<typeof openStore>

/** All that the server keeps, in a folder of its own. */
export function openStore(folder: string) {
  // The mode counts for folders made here; one that exists keeps its own.
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  // The command for devices may be writing.
  const store = enhance(new DatabaseSync(join(folder, 'sync.sqlite'), { timeout: 5000 }))
  store.exec(schema)
  // Made before devices could be held to one app.
  const hasApp = store.prepare("select 1 from pragma_table_info('devices') where name = 'app'").get()
  // `create table if not exists` leaves an old table as it is, so the column is added here.
  // Devices already in it get null and keep the whole account.
  if (!hasApp) store.exec('alter table devices add column app text')
  return store
}
