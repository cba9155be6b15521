/*
 * Picks one of up to four texts of the day by a shared rotation counter and draws it as a small
 * titled card. Texts that are missing are filtered out before the pick, so the counter runs over
 * only what is there.
 */
import { useAppContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'

/** A joke, a fact, a quote and a piece of history, by turns; only very wide windows have room for them. */
export function DailyContentCard() {
  const { t } = useTranslation()
  const { dailyContent, dailyContentEnabled, contentRotation, visibleDays } = useAppContext()
  const { dadJoke, funFact, quote, history } = dailyContent
  const items = [
    { title: `😄 ${t('app.dailyContent.joke')}`, text: dadJoke },
    { title: `💡 ${t('app.dailyContent.fact')}`, text: funFact },
    { title: `💬 ${t('app.dailyContent.quote')}`, text: quote && `"${quote.text}" — ${quote.author}` },
    { title: `📜 ${t('app.dailyContent.history')}`, text: history && `${history.year}: ${history.text}` },
  ].filter(({ text }) => text)
  // With three texts and a rotation of 7, 7 % 3 is 1, the second text. With none, the remainder is
  // NaN and the item undefined, which the next check catches.
  const item = items[contentRotation % items.length]
  if (!item || !dailyContentEnabled || visibleDays !== 3) return null
  return (
    <div
      key={item.title}
      title={item.text ?? undefined}
      className="hidden w-max max-w-md transition-opacity duration-500 min-[143.75rem]:block starting:opacity-0"
    >
      <p className="text-xs/4 text-soft">{item.title}</p>
      <p className="line-clamp-2 text-sm/5">{item.text}</p>
    </div>
  )
}
