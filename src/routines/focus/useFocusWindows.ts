import { useEffect, useState } from 'react'
import { useCommands, useSharedState } from '../../core'
import { lazily } from '../../lib/lazily'
import { claim } from '../../platform/locks'

// All windows know the running session, and each can show it. One of them counts its minutes: that in which somebody last
// did something with it.

const channelName = 'tolvane-focus'
const claimMs = 2000
const otherWindows = lazily(() => new BroadcastChannel(channelName))

/** A window that has just opened asks for what runs. */
type News<Running> = 'asked' | { running: Running | null; isLeaving?: boolean }

interface FocusWindow<Running> {
  /** What this window shows of a session, drawn anew with each change; null while it shows none. */
  running: Running | null
  /** The same for events. */
  runningNow(): Running | null
  /** Shows what another window has made of the session; null when that has ended it. */
  follow(running: Running | null): void
}

export function useFocusWindows<Running>({ running, runningNow, follow }: FocusWindow<Running>) {
  /** The session that another window counts. */
  const [runningElsewhere, setElsewhere] = useSharedState<Running | null>(null)
  const [told] = useState({ isRunning: false })

  const tell = (news: News<Running>) => otherWindows().postMessage(news)

  const commands = useCommands({
    elsewhereNow: setElsewhere.now,
    /** From now on this window counts. */
    count() {
      // Figures or settings that still stand here are no session.
      if (!setElsewhere.now() || !runningNow()) return
      told.isRunning = true
      setElsewhere(null)
    },
    /** The window that has counted is gone. Of several that show the session, one goes on. */
    async goOn() {
      if (await claim(channelName, claimMs)) commands.count()
    },
    /** To be called as the page goes. Should it stay after all, it follows. */
    leave() {
      const present = runningNow()
      if (!present || setElsewhere.now()) return
      tell({ running: present, isLeaving: true })
      setElsewhere(() => present)
    },
    hear({ data: news }: MessageEvent<News<Running>>) {
      const isShown = runningNow() !== null
      if (news === 'asked') {
        if (isShown && !setElsewhere.now()) tell({ running: runningNow() })
        return
      }
      setElsewhere(news.isLeaving && !isShown ? null : news.running)
      if (!isShown) return
      follow(news.running)
      if (news.isLeaving) commands.goOn()
    },
  })

  const { hear } = commands
  useEffect(() => {
    otherWindows().addEventListener('message', hear)
    otherWindows().postMessage('asked')
    return () => otherWindows().removeEventListener('message', hear)
  }, [hear])

  useEffect(() => {
    const isCounting = runningElsewhere === null
    if (isCounting && (running || told.isRunning)) tell({ running })
    told.isRunning = isCounting && running !== null
  }, [running, runningElsewhere, told])

  return { runningElsewhere, ...commands }
}
