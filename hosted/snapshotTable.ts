/*
 * Answers requests to the snapshot table by turning each into one SQL statement and running it in
 * Postgres. The caller's token is read first, then `buildStatement` makes the text and its
 * parameters, and a transaction takes on the caller's role and claims before it runs them. Rows
 * come back as JSON text and are parsed into an array or a single object, as the accept header
 * asks. Failures of the statement become a status and a code.
 */
import type { PGlite } from '@electric-sql/pglite'
import type { AccessTokens } from './accessTokens'
import type { Answer, Call } from './call'

// The table as the service's REST layer offers it: each request is a transaction in the role of whoever asks.

const table = 'public.duzaruz_snapshots'
/**
 * The types are those to which a filter's text is cast before it is compared with the column.
 */
const columnTypes = new Map([
  ['user_id', 'uuid'],
  ['payload', 'jsonb'],
  ['updated_at', 'timestamptz'],
])

/**
 * Thrown while a statement is built, so `answer` can reply with 400 before a transaction begins.
 */
class UnknownColumn extends Error {}

/** Only names from here reach the SQL text; values are parameters. */
function knownColumns(names: string[]): string[] {
  const unknown = names.find(name => !columnTypes.has(name))
  if (unknown) throw new UnknownColumn(`Could not find the '${unknown}' column`)
  return names
}

function buildStatement({ method, query, body }: Call): { sql: string; values: string[] } | null {
  const { select = 'user_id,payload,updated_at', ...filters } = Object.fromEntries(query)
  // Postgres writes the row as text: a date of this language would cut the microseconds of a version.
  const row = `json_build_object(${knownColumns(select.split(',')).map(name => `'${name}', s.${name}`)})::text as row`
  // Keys and values of `filters` keep the same order, so the numbers match:
  // `user_id=eq.A&updated_at=eq.B` gives `$1::text::uuid` and `$2::text::timestamptz`, and the
  // record below is `$3`.
  const conditions = knownColumns(Object.keys(filters)).map(
    (name, index) => `s.${name} = $${index + 1}::text::${columnTypes.get(name)}`,
  )
  const values = Object.values(filters).map(filter => filter.replace(/^eq\./, ''))
  const where = conditions.length > 0 ? `where ${conditions.join(' and ')}` : ''
  const columns = knownColumns(Object.keys(body))
  const [written, given] = [columns.join(', '), columns.map(name => `r.${name}`).join(', ')]
  const record = `jsonb_populate_record(null::${table}, $${values.length + 1}::text::jsonb) r`
  const all = [...values, JSON.stringify(body)]
  switch (method) {
    case 'GET':
      return { sql: `select ${row} from ${table} s ${where}`, values }
    case 'POST':
      return {
        sql: `insert into ${table} as s (${written}) select ${given} from ${record} returning ${row}`,
        values: all,
      }
    // Postgres accepts a single column in brackets only with `row(...)` on the other side.
    case 'PATCH':
      return {
        sql: `update ${table} s set (${written}) = row(${given}) from ${record} ${where} returning ${row}`,
        values: all,
      }
    default:
      return null
  }
}

const statusOf: Record<string, number> = { '23505': 409, '42501': 403 }

export function createSnapshotTable(database: PGlite, tokens: AccessTokens) {
  return async function answer(call: Call): Promise<Answer | undefined> {
    // Undefined passes the request on to the next service.
    if (call.path !== '/rest/v1/duzaruz_snapshots') return
    const claims = tokens.read(call.authorization)
    try {
      const statement = buildStatement(call)
      if (!statement) return { status: 405 }
      const { rows } = await database.transaction(async transaction => {
        // Role and claims hold for this transaction only, so the next request on the same database
        // can't inherit them. `auth.uid()` reads `sub` from the claims; with `{}` it is null.
        await transaction.exec(`set local role ${claims ? 'authenticated' : 'anon'}`)
        await transaction.query("select set_config('request.jwt.claims', $1, true)", [JSON.stringify(claims ?? {})])
        return transaction.query<{ row: string }>(statement.sql, statement.values)
      })
      const found = rows.map(({ row }) => JSON.parse(row))
      const status = call.method === 'POST' ? 201 : 200
      if (!call.accept.includes('vnd.pgrst.object')) return { status, body: found }
      if (found.length === 1) return { status, body: found[0] }
      return { status: 406, body: { code: 'PGRST116', message: 'Cannot coerce the result to a single JSON object' } }
    } catch (error) {
      if (error instanceof UnknownColumn) return { status: 400, body: { code: 'PGRST204', message: error.message } }
      const { code = '', message } = error as { code?: string; message: string }
      // A refusal by Postgres (42501) is 401 without valid claims and 403 with them; codes not in
      // `statusOf` are 400.
      const status = !claims && code === '42501' ? 401 : (statusOf[code] ?? 400)
      return { status, body: { code, message } }
    }
  }
}
