import { dayNumber, toDateKey } from '../lib/civilDate'
import { fetchJson } from '../platform/http'
import { outsideServices } from '../platform/outsideServices'
import { dailyQuotes, type Quote } from './dailyQuotes'

// A joke, a fact, a quote and a piece of history for the header, the same ones all day.

export interface DailyContent {
  dadJoke: string | null
  funFact: string | null
  quote: Quote | null
  history: { year: string | number; text: string } | null
}

/** Chosen by the day of the year, 1 for 1 January. */
export function quoteOfTheDay(now: Date): Quote | null {
  const today = toDateKey(now)
  const dayOfYear = dayNumber(today) - dayNumber(`${today.slice(0, 4)}-01-01`) + 1
  return dailyQuotes[dayOfYear % dailyQuotes.length] ?? null
}

/** The text of a piece of HTML from outside, read in a document where nothing loads or runs. */
export function cleanText(html: string): string {
  const text = new DOMParser().parseFromString(html, 'text/html').body.textContent ?? ''
  return text.replaceAll('`', "'")
}

async function fetchJoke() {
  const answer = await fetchJson(outsideServices.jokes, { headers: { Accept: 'application/json' } })
  const { joke } = (answer ?? {}) as { joke?: string }
  return joke ? cleanText(joke) : null
}

async function fetchFact() {
  const answer = await fetchJson(`${outsideServices.facts}/api/v2/facts/random?language=en`)
  const { text } = (answer ?? {}) as { text?: string }
  return text ? cleanText(text) : null
}

async function fetchHistory(now: Date) {
  const answer = await fetchJson(`${outsideServices.onThisDay}/date/${now.getMonth() + 1}/${now.getDate()}`)
  const { data } = (answer ?? {}) as { data?: { Events?: { year: string | number; text: string }[] } }
  const events = data?.Events ?? []
  const event = events[Math.floor(Math.random() * events.length)]
  return event ? { year: event.year, text: cleanText(event.text) } : null
}

/** Each piece comes from a service of its own, and is missing when that fails. */
export async function fetchDailyContent(now: Date): Promise<DailyContent> {
  const orMissing = <T>(piece: Promise<T>, name: string) =>
    piece.catch(error => {
      console.error(`Failed to fetch ${name}:`, error)
      return null
    })
  const [dadJoke, funFact, history] = await Promise.all([
    orMissing(fetchJoke(), 'dad joke'),
    orMissing(fetchFact(), 'fun fact'),
    orMissing(fetchHistory(now), 'history'),
  ])
  return { dadJoke, funFact, quote: quoteOfTheDay(now), history }
}
