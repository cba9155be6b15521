/*
 * Shows the day's appointments and tasks in a side pane and lets tasks be ticked. The pane knows
 * neither vault nor server: it gets the day through read and passes ticks on through tick. draw()
 * compares what it reads with what it drew last and leaves the page alone if both are the same.
 */
import { ItemView, type WorkspaceLeaf } from 'obsidian'
import type { DayEvent, DayTask } from './today'

export const todayPane = 'tolvane-today'

export interface Day {
  events: DayEvent[]
  tasks: DayTask[]
  /** Why there is nothing to see. */
  notice: string | null
}

/** The day's appointments and tasks beside the notes. */
export class TodayPane extends ItemView {
  override navigation = false
  override icon = 'calendar-check'
  /**
   * The day as last drawn, as JSON; empty forces the next draw().
   */
  private shown = ''

  constructor(
    leaf: WorkspaceLeaf,
    private readonly read: () => Promise<Day>,
    private readonly tick: (task: DayTask, completed: boolean) => Promise<string | null>,
  ) {
    super(leaf)
  }

  getViewType() {
    return todayPane
  }
  getDisplayText() {
    return 'Today'
  }

  protected override onOpen() {
    return this.draw()
  }

  private add<Name extends keyof HTMLElementTagNameMap>(parent: HTMLElement, name: Name, text = '') {
    const element = parent.ownerDocument.createElement(name)
    element.textContent = text
    parent.append(element)
    return element
  }

  private addTask(list: HTMLElement, task: DayTask) {
    const label = this.add(this.add(list, 'li'), 'label')
    const box = this.add(label, 'input')
    box.type = 'checkbox'
    box.checked = task.completed
    label.append(` ${task.startTime ? `${task.startTime} ` : ''}${task.title}`)
    box.addEventListener('change', async () => {
      box.disabled = true
      const problem = await this.tick(task, box.checked).catch((error: Error) => error.message)
      // After a failed tick the day reads the same as before, and draw() would leave the box
      // disabled and wrongly ticked.
      this.shown = ''
      await this.draw()
      // Added after drawing, which would have removed it.
      if (problem) this.add(this.contentEl, 'p', problem).setAttribute('role', 'alert')
    })
  }

  async draw() {
    const { events, tasks, notice } = await this.read()
    // Drawn anew, it would take the focus away from whoever goes through it by keys.
    const text = JSON.stringify([notice, events, tasks.map(({ file, ...task }) => [file.path, task])])
    // The text holds a task's path in place of its file, as Obsidian's file objects refer to each
    // other in circles and can't be turned into JSON.
    if (text === this.shown) return
    this.shown = text
    this.contentEl.replaceChildren()
    this.add(this.contentEl, 'h4', 'Today')
    if (notice) this.add(this.contentEl, 'p', notice)
    if (!notice && events.length + tasks.length === 0) this.add(this.contentEl, 'p', 'Nothing planned.')
    const list = this.add(this.contentEl, 'ul')
    list.style.cssText = 'list-style: none; padding: 0'
    for (const { startTime, title } of events) this.add(list, 'li', `${startTime ?? 'All day'} ${title}`)
    for (const task of tasks) this.addTask(list, task)
  }
}
