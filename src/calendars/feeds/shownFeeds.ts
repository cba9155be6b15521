import { fromSync, type SharedSetter } from '../../core'
import { breathe } from '../../platform/pageTime'
import { replaceFeedItems, type Task, unlessChanged } from '../../tasks'
import { calendarThread } from './calendarThread'
import { type FeedSource, placeOf } from './feedSources'

interface ShownFeedsInput {
  setTasks: SharedSetter<Task[]>
  /** The feeds that are switched on at this moment. */
  feeds(): FeedSource[]
  retentionDays(): number
}

/** Keeps the events among the tasks in step with what is kept of each feed. */
export function createShownFeeds({ setTasks, feeds, retentionDays }: ShownFeedsInput) {
  /** By feed, what stands among the tasks. */
  const versions = new Map<string, string>()
  let lastTurn: Promise<unknown> = Promise.resolve()

  function replaceItems(items: Task[], keptFeedIds: string[]) {
    const tasks = setTasks.now()
    const changed = replaceFeedItems(tasks, items, keptFeedIds)
    if (changed !== tasks) setTasks(fromSync(changed))
  }

  async function show({ id, address, color }: FeedSource): Promise<number> {
    const place = placeOf(address)
    const known = versions.get(id)
    const source = { now: new Date(), feedId: id, color }
    const read = await calendarThread.readEvents(place, source, retentionDays(), known)
    if (read && read.version === known) return read.count
    // Compared as they come in, so that the turn that shows them is short.
    const settled = unlessChanged(setTasks.now().filter(({ feedId }) => feedId === id))
    const items: Task[] = []
    for (let piece = 0; piece < (read?.pieces ?? 0); piece++) {
      items.push(...(await calendarThread.eventsInPiece(id, piece)).map(settled))
    }
    await breathe()
    const others = feeds().filter(feed => feed.id !== id || placeOf(feed.address) !== place)
    // Meanwhile it was changed or switched off.
    if (others.length === feeds().length) return 0
    replaceItems(
      items,
      others.map(feed => feed.id),
    )
    if (read) versions.set(id, read.version)
    else versions.delete(id)
    return items.length
  }

  /** Answers the number of the feed's events. */
  function showFeed(feed: FeedSource): Promise<number> {
    const turn = lastTurn.then(() => show(feed))
    lastTurn = turn.catch(() => {})
    return turn
  }

  return {
    showFeed,
    /** `fail` is told of each feed that can't be shown. */
    async showAll(fail: (feed: FeedSource, error: Error) => void): Promise<void> {
      const ids = feeds().map(({ id }) => id)
      replaceItems([], ids)
      for (const id of versions.keys()) if (!ids.includes(id)) versions.delete(id)
      await Promise.all(feeds().map(feed => showFeed(feed).catch(error => fail(feed, error))))
    },
  }
}
