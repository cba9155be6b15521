/*
 * Lets the user choose a length, start a focus block and end it, with a ring and a clock for the
 * time left. The running block belongs to `useFocusTimer`; this panel keeps only the chosen
 * minutes. While no block runs, the clock previews that choice and the select is shown; during a
 * block both give way to the countdown and the button that ends it.
 */
import { Play, Square } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../ui/Button'
import { ProgressRing } from '../../ui/ProgressRing'
import { SelectField } from '../../ui/SelectField'
import { Panel } from '../controls/Panel'
import { useFocusTimer } from './useFocusTimer'

const lengths = [15, 25, 45, 60].map(minutes => ({ value: minutes, label: `${minutes} 分钟` }))

/**
 * Minutes aren't carried into hours: 1500 seconds give "25:00" and 3600 give "60:00". Expects
 * whole seconds, as a fraction would show up in the second part.
 */
const clockText = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map(part => String(part).padStart(2, '0')).join(':')

export function FocusTimerPanel() {
  // Must be one of `lengths` to be shown as chosen. The select reports text, so its handler turns
  // it back into a number.
  const [minutes, setMinutes] = useState(25)
  const { secondsLeft, progress, start, end } = useFocusTimer()
  // Compared with null, because 0 seconds left still belongs to a block that hasn't been ended.
  const isIdle = secondsLeft === null
  return (
    <Panel caption="ONE THING AT A TIME" title="专注一小会儿" hint="计时按实际时间走，切到别处也不乱。">
      <div className="grid justify-items-center gap-5 py-2">
        <div className="grid place-items-center each:col-start-1 each:row-start-1">
          <ProgressRing
            size={184}
            radius={88}
            strokeWidth={6}
            progress={progress}
            color="currentColor"
            className="text-accent"
          />
          <p role="timer" className="text-3xl tabular-nums">
            {clockText(secondsLeft ?? minutes * 60)}
          </p>
        </div>
        <div className="flex items-end gap-3">
          {isIdle && (
            <SelectField
              label="专注时长"
              choices={lengths}
              value={minutes}
              onChange={event => setMinutes(Number(event.target.value))}
              className="w-32"
            />
          )}
          {isIdle ? (
            <Button look="primary" className="px-6!" onClick={() => start(minutes)}>
              <Play size={18} aria-hidden />
              开始
            </Button>
          ) : (
            <Button onClick={end}>
              <Square size={16} aria-hidden />
              结束并记录
            </Button>
          )}
        </div>
      </div>
    </Panel>
  )
}
