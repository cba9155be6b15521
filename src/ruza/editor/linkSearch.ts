/*
 * Finds the tasks that a typed title may mean and words where each one stands. Every candidate
 * gets a rank, a list of numbers compared from left to right, and those without a match drop out
 * before sorting and cutting.
 */
import type { TFunction } from 'i18next'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { queryPattern } from '../../lib/queryPattern'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import type { LinkCandidate } from '../doWriting'

const shortestQuery = 2
const mostFound = 6

const searchedText = oncePerRecord(({ title }: Task) => plainTitle(title))

/** What counts more comes first. */
function rankOf({ task, where }: LinkCandidate, wanted: RegExp): number[] | null {
  const text = searchedText(task)
  const at = text.search(wanted)
  if (at < 0) return null
  const place = at === 0 ? 0 : /\s/.test(text.charAt(at - 1)) ? 1 : 2
  // Smaller is better. An open inbox task gives [0, 0, 1] and a completed planned one [0, 1, 0]
  // for a match at the start, so the open one comes first.
  return [place, Number(task.completed === true), Number(where === 'inbox')]
}

/**
 * The first difference that isn't zero decides. Equal ranks give 0, and the stable sort leaves
 * them in the order of the candidates.
 */
const byRank = (a: number[], b: number[]) => a.map((value, at) => value - (b[at] ?? 0)).find(Boolean) ?? 0

/** The tasks that the title of a new Do may mean. */
export function searchLinkCandidates(candidates: LinkCandidate[], text: string): LinkCandidate[] {
  const query = text.trim()
  if (query.length < shortestQuery) return []
  const wanted = queryPattern(query)
  return candidates
    .flatMap(candidate => {
      const rank = rankOf(candidate, wanted)
      return rank ? { candidate, rank } : []
    })
    .sort((a, b) => byRank(a.rank, b.rank))
    .slice(0, mostFound)
    .map(({ candidate }) => candidate)
}

interface Wording {
  t: TFunction
  formatTime(time: string): string
}

/** Where the task stands, so that two of one name can be told apart. */
export function describeLinkPlace({ task, where, path }: LinkCandidate, { t, formatTime }: Wording): string {
  const { startTime, isAllDay } = task
  const time = isAllDay || !startTime ? t('ruza.view.linkAllDay') : formatTime(startTime)
  // An inbox task with a path is described by its project alone.
  const place = where === 'plan' ? time : !path && t('ruza.view.linkInbox')
  const project = path && [path.goal, path.project].filter(Boolean).join(' › ')
  return [place, project].filter(Boolean).join(' · ')
}
