/*
 * Plays an assistant that reads a week and one that creates a task, by way of a shell bridge put
 * into the page. `asked` installs the bridge and reloads, then `ask` sends a request through
 * `window.askPlanner` as one step. An answer that isn't ok ends the run with its message, so a
 * refused request can't count as a fast one.
 */
import { handled } from '../planners'
import { today } from '../records'
import { manyRounds } from '../rounds'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import type { Tab } from '../tab'
import { under } from '../table'

/** For the page, before the planner runs: a shell that hands on what an assistant asks. */
const letAssistantsIn = `
  let hear, tell
  window.DesktopShellBridge = { onMcpRequest: listener => void (hear = listener), mcpRespond: answer => tell(answer) }
  window.askPlanner = (method, params) =>
    new Promise(resolve => {
      tell = resolve
      hear({ id: crypto.randomUUID(), method, params })
    })`

/**
 * Requests must not overlap: the bridge keeps a single `tell`, and a second request would take
 * over the answer to the first.
 */
function ask(tab: Tab, name: string, method: string, params: object) {
  // JSON is also a valid JavaScript literal, so the parameters can stand in the script as they
  // are. The method stands between single quotes and must hold none.
  const request = `askPlanner('${method}', ${JSON.stringify(params)})`
  // In a task of its own: what the benchmark says to the page isn't measured.
  const asked = `new Promise(answered => setTimeout(() => { probe.markInput(); ${request}.then(answered) }))`
  return tab.step(name, async () => {
    const { ok, error } = await tab.run<{ ok: boolean; error?: { message: string } }>(asked)
    if (!ok) throw new Error(error?.message)
  })
}

const asked: Pick<Scene, 'address' | 'prepare'> = {
  address: '/?layout=classic',
  async prepare({ page }) {
    // An init script runs only in documents loaded after it was added, hence the reload.
    await page.addInitScript({ content: letAssistantsIn })
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
  },
}

export const readWeek: Scene = {
  ...asked,
  round: tab => ask(tab, 'an assistant reads a week', 'get_week', { date: today }),
  measures: [{ ...wholeWork, limits: [under(16, 'full')] }],
}

export const createdTask: Scene = {
  ...asked,
  async round(tab) {
    const schedule = { date: today, startTime: '18:00', durationMinutes: 30, allDay: false }
    // The id is fixed, so the undo below must remove the task before the next round asks for it
    // again.
    await ask(tab, 'an assistant creates a task', 'create_task', { taskId: 'asked', title: 'Asked for', schedule })
    await ask(tab, '', 'undo_mcp_writes', { ops: [{ kind: 'remove_created', taskId: 'asked' }] })
  },
  measures: [longestFrameUnder(50, 'full')],
  rounds: manyRounds,
}
