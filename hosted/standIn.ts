/*
 * Starts an HTTP server on top of a Postgres inside this process. `startStandIn` opens the
 * database, then gives it and one set of access tokens to both services, so a token issued by the
 * accounts is known to the snapshot table. Each request is read into a `Call` and offered to the
 * services in turn until one answers. Whoever starts it gets the address and must call `close` in
 * the end.
 */
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { PGlite } from '@electric-sql/pglite'
import { createAccessTokens } from './accessTokens'
import { createAccounts } from './accounts'
import type { Answer, Call } from './call'
import { createSnapshotTable } from './snapshotTable'

// Stands in for the hosted account service in development and tests: the real client talks to it, and the project's own
// schema runs in a real Postgres. All that it holds is gone when it ends.

/** What the service has before a project's schema. */
const serviceSchema = `
  create role anon nologin;
  create role authenticated nologin;
  alter default privileges in schema public grant all on tables to anon, authenticated;
  create schema auth;
  grant usage on schema auth to anon, authenticated;
  create table auth.users (
    id uuid primary key default gen_random_uuid(),
    email text not null unique,
    password text not null,
    user_metadata jsonb not null
  );
  create function auth.uid() returns uuid language sql stable as
    $$ select (current_setting('request.jwt.claims', true)::jsonb ->> 'sub')::uuid $$;
`

/**
 * The order matters: the project's schema can refer to the roles and to `auth.uid()`, and the
 * default privileges reach only tables that are created after them.
 */
async function openDatabase(): Promise<PGlite> {
  const database = await PGlite.create()
  await database.exec(serviceSchema)
  await database.exec(await readFile(new URL('schema.sql', import.meta.url), 'utf8'))
  return database
}

async function readCall(request: IncomingMessage): Promise<Call> {
  // A request carries only path and query, and `URL` needs a host to parse them; this one is
  // dropped again.
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://stand.in')
  const { authorization, accept = '' } = request.headers
  // A request without a body, such as a GET, counts as `{}`, so the services can list its keys.
  // Malformed JSON throws and ends as a 500.
  const body = JSON.parse((await text(request)) || '{}')
  return { method: request.method ?? 'GET', path: pathname, query: searchParams, body, authorization, accept }
}

/** Listens on this machine only; port 0 takes a free one. */
export async function startStandIn(port = 0) {
  const database = await openDatabase()
  const tokens = createAccessTokens()
  const services = [createAccounts(database, tokens), createSnapshotTable(database, tokens)]

  async function answer(request: IncomingMessage): Promise<Answer> {
    // The page has another origin.
    if (request.method === 'OPTIONS') return { status: 204 }
    const call = await readCall(request)
    for (const service of services) {
      const found = await service(call)
      if (found) return found
    }
    // Reached when both services have answered undefined.
    return { status: 404, body: { message: 'Not found' } }
  }

  const server = createServer(async (request, response) => {
    // Set before the answer is known, so that the page can read failures, too.
    response.setHeader('access-control-allow-origin', '*')
    response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH')
    // The names asked for are repeated because a `*` does not cover `authorization` in browsers.
    response.setHeader('access-control-allow-headers', request.headers['access-control-request-headers'] ?? '*')
    const { status, body } = await answer(request).catch((error: Error): Answer => {
      console.error(error)
      return { status: 500, body: { message: error.message } }
    })
    response.writeHead(status, { 'content-type': 'application/json' }).end(body && JSON.stringify(body))
  })
  server.listen(port, '127.0.0.1')
  // The port is known only from here on, when 0 was given. If listening fails, for example on a
  // port in use, `once` rejects and so does `startStandIn`.
  await once(server, 'listening')
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      // Connections that clients keep alive would hold the server open. The database goes last,
      // since requests use it.
      server.closeAllConnections()
      server.close()
      await database.close()
    },
  }
}
