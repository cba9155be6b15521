/*
 * Stands between programs that call tools at a port of this computer and the planner's page, which
 * holds the plans. A tool call passes the endpoint's token check, then refusalOf(), then goes down
 * the page line; the page's answer returns as text, and an undo record in it lands in the journal
 * on the way. What is allowed is asked of access.now() at each decision, not kept in variables
 * here, so endpoint, snapshot and tools go by the same settings. change() saves first, then
 * adjusts the port, then tells the page.
 */
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { McpServer } from '@modelcontextprotocol/server'
import { isMcpWriteMethod, type McpAnswer, type McpMethod } from '../../src/mcp/protocol'
import type { TransitionReply } from '../../src/platform/assistantServer'
import type {
  ClaudeSetupAnswer,
  LocalIntegrationsAction,
  LocalIntegrationsSnapshot,
  McpUndoAnswer,
} from '../../src/platform/bridges'
import { changeAccess, hashOf, makeSecret, openAccessSettings, Refusal } from './accessSettings'
import { claudeFile, setUpClaude } from './claudeDesktop'
import { createEndpoint } from './endpoint'
import { createJournal } from './journal'
import { createPageLine, NoAnswer } from './pageLine'
import { registerTools, type ToolAnswer } from './tools'
import { createWriteLimit } from './writeLimit'

export interface AssistantOptions {
  /** Keeps what the user allows. */
  folder: string
  /** Where the user opens the planner. */
  pageAddress(): string
  /**
   * Counts while the settings hold no portOverride.
   */
  defaultPort?: number
  /** The settings of Claude Desktop. */
  claude?: string
}

/**
 * Resolved from this module's own place, so it doesn't matter in which folder the program was
 * started.
 */
const bridgeProgram = fileURLToPath(new URL('../../scripts/mcpBridge.mjs', import.meta.url))

/**
 * Closing the planner elsewhere frees the line, but a journal with entries still refuses. The
 * journal is held in memory, so a restart empties it, and the text has to warn of that.
 */
const inUse =
  'Another browser lets assistants in. Close the planner there, end this program and start it again with npm run start:mcp. This also empties the list from which changes by assistants are undone.'

const failed = (text: string): ToolAnswer => ({ text, isError: true })

/** Lets assistants on this computer ask the planner, as far as its user wants. */
export async function openAssistants({
  folder,
  pageAddress,
  defaultPort = 4176,
  claude = claudeFile(),
}: AssistantOptions) {
  const access = openAccessSettings(folder)
  const journal = createJournal()
  const limit = createWriteLimit()
  const line = createPageLine({
    // A page that connects gets the whole state first, so it needs nothing that was told while it
    // was away.
    present: () => ({ snapshot: snapshot(), journal: journal.shown() }),
    // Runs before the asker gets the answer, and also when the asker has already given up. A
    // change that an assistant took for unanswered can thus still be undone.
    onAnswer(answer) {
      if (!answer.undo) return
      journal.add(answer.undo)
      tellJournal()
    },
  })
  const tellJournal = () => line.tell({ journal: journal.shown() })
  const tellSnapshot = () => line.tell({ snapshot: snapshot() })

  // The settings hold a hash, so the token that comes in is hashed before it is compared. As the
  // hash is looked up for each check, a new token counts without a new endpoint.
  const endpoint = createEndpoint(
    token => hashOf(token) === access.now().tokenHash,
    () => {
      const instructions = `The user's own day planner. Times are those of the user's clock. Today's plans are in tolvane_get_day.`
      // However many servers the endpoint asks for, they share the one limit, journal and line
      // outside this function.
      const server = new McpServer({ name: 'tolvane', title: 'Tolvane', version: '1.0.0' }, { instructions })
      registerTools(server, answerTool)
      return server
    },
  )

  const port = () => access.now().portOverride ?? defaultPort
  // Can be called after any change: listen() returns early when the wanted port is open already,
  // and null closes it.
  const openEndpoint = () => endpoint.listen(access.now().readTier === 'off' ? null : port())

  /** To a browser without the key, nothing is allowed. */
  function snapshot(hasKey = true): LocalIntegrationsSnapshot {
    const { readTier, writesEnabled, portOverride } = access.now()
    // Without a key, or with reading off, this turns off the write flags, the running status and
    // all gates. The ports are shown regardless.
    const bound = hasKey && readTier !== 'off'
    const isOver = limit.isOver()
    return {
      config: {
        mcp: { readTier: bound ? readTier : 'off', writesEnabled: bound && writesEnabled, token: '', portOverride },
      },
      status: { mcp: { ...(bound ? endpoint.status() : { running: false }), writesAutoDisabled: bound && isOver } },
      ports: { mcpDefault: defaultPort, mcpEffective: port() },
      gates: {
        bound,
        includeWrites: bound && writesEnabled && !isOver,
        includeNative: bound && readTier === 'tolvane_calendar',
      },
    }
  }

  // Undefined means go ahead. Reads and forbidden writes return before limit.take(), so they don't
  // count against the limit.
  function refusalOf(method: McpMethod): string | undefined {
    if (!isMcpWriteMethod(method)) return undefined
    if (!access.now().writesEnabled)
      return 'The user has not allowed changes. To allow them: "Allow schedule changes" in the planner\'s settings, under "Local Integrations".'
    // Has to be read before take(), which may itself bring the limit to its end. The page is told
    // at that turn alone; later refusals have no news for it.
    const wasOver = limit.isOver()
    if (limit.take()) return undefined
    if (!limit.isOver()) return 'Too many changes in a short time. Wait some minutes before the next one.'
    if (!wasOver) tellSnapshot()
    return 'Changes were stopped after too many of them. Only the user can allow them again, by restarting the planner.'
  }

  async function answerTool(method: McpMethod, params: Record<string, unknown>): Promise<ToolAnswer> {
    const refusal = refusalOf(method)
    if (refusal) return failed(refusal)
    const isOfDays = method === 'get_day' || method === 'get_week'
    // Placed after the params below, so the user's tier wins over anything of that name in them.
    const include_native = access.now().readTier === 'tolvane_calendar'
    try {
      const answer = await line.ask(method, isOfDays ? { ...params, include_native } : params)
      return answer.ok ? { text: JSON.stringify(answer.data) } : failed(`${answer.error.code}: ${answer.error.message}`)
    } catch (error) {
      // A taken request may have been carried out, so the assistant is told to look before it
      // repeats it. One that was not taken has been dropped from the line and has changed nothing.
      if (!(error instanceof NoAnswer)) throw error
      return failed(
        error.wasTaken
          ? 'The planner has not answered in time. See what has become of it before you try again.'
          : `The planner has to be open to answer. Ask the user to open it at ${pageAddress()}`,
      )
    }
  }

  async function change(action: LocalIntegrationsAction, hasKey: boolean): Promise<TransitionReply> {
    try {
      // A browser without the key begins anew: nothing that another one has allowed counts for its plans.
      const before = access.now()
      const next = changeAccess(hasKey ? before : { ...before, readTier: 'off', writesEnabled: false }, action)
      // Without a key, an action that turns reading on makes both a key and a token; one that
      // leaves it off makes no key, and nothing is saved. With a key, just rotate-token makes a
      // token.
      const key = hasKey || next.readTier === 'off' ? undefined : makeSecret()
      const isNewToken = key || action.type === 'rotate-token'
      const token = isNewToken ? makeSecret() : undefined
      if (!hasKey && !key) return { ok: true, snapshot: snapshot(false) }
      // Any program can ask like a browser: it may neither lock the assistants out nor wipe what undoes their changes.
      if (!hasKey && (line.isOpen() || journal.entries().length > 0)) throw new Refusal(inUse)
      access.save({ ...next, ...(key && { keyHash: key.hash }), ...(token && { tokenHash: token.hash }) })
      if (key) {
        journal.clear()
        line.close()
      }
      // Comes after the save, so whoever connects again is measured by the new hash.
      if (token) endpoint.cutConnections()
      // Awaited so that the snapshots below show whether the port has opened, or the error that
      // kept it shut.
      await openEndpoint()
      tellSnapshot()
      const secrets = token && { token: token.secret, ...(key && { key: key.secret }) }
      return { ok: true, snapshot: snapshot(), ...(secrets && { secrets }) }
    } catch (error) {
      if (error instanceof Refusal) return { ok: false, error: error.message }
      throw error
    }
  }

  // The entries are picked before the wait and just those are removed after it, so a change that
  // an assistant makes meanwhile stays in the journal.
  async function undo(groupKey?: string): Promise<McpUndoAnswer> {
    const entries = journal.entries(groupKey)
    // Asked directly of the line, so undoing neither needs writesEnabled nor counts against the
    // limit.
    const answer: McpAnswer | NoAnswer = await line
      .ask('undo_mcp_writes', { ops: entries.map(({ op }) => op) })
      .catch(error => error)
    // Both failures return before remove(), so the entries are still there for another try.
    if (answer instanceof NoAnswer) return { ok: false, error: answer.message }
    if (!answer.ok) return { ok: false, error: answer.error.message }
    journal.remove(entries)
    tellJournal()
    const { undone, skipped } = answer.data as { undone: number; skipped: number }
    return { ok: true, undone, skipped }
  }

  async function setUp(token: string): Promise<ClaudeSetupAnswer> {
    // By default there is no file on systems other than macOS and Windows.
    if (!claude || !existsSync(bridgeProgram)) return { ok: false, reason: 'unavailable' }
    // Port and token are written as they are now; after either changes, the entry has to be
    // written again.
    const env = { MCP_ADDRESS: `http://127.0.0.1:${port()}/mcp`, MCP_TOKEN: token }
    return setUpClaude(claude, { command: process.execPath, args: [bridgeProgram], env })
  }

  /** Nobody can ask any more, nor answer for the page. */
  async function forget() {
    const { portOverride } = access.now()
    access.save({ readTier: 'off', writesEnabled: false, portOverride })
    journal.clear()
    line.close()
    await openEndpoint()
  }

  await openEndpoint()
  return {
    line,
    isKey: (key: string) => hashOf(key) === access.now().keyHash,
    present: (hasKey: boolean) => ({
      snapshot: snapshot(hasKey),
      journal: hasKey ? journal.shown() : createJournal().shown(),
    }),
    change,
    undo,
    setUp,
    forget,
    // Leaves the settings alone, unlike forget(), so the next start opens the port again if
    // reading is allowed.
    async close() {
      line.close()
      await endpoint.listen(null)
    },
  }
}

export type Assistants = Awaited<ReturnType<typeof openAssistants>>
