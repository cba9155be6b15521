/*
 * Edits one diary entry, new or existing, in a dialog. The form lives in a draft held by
 * useUnsavedDiary: the fields write their part back through `change`, and a submit hands the draft
 * to `onSave` along with the entry as it is now. The weather lookups share one request, so they
 * have a single busy flag and status line, and their results land in the same draft that is typed
 * in by hand. A refused save leaves the dialog open.
 */
import { LocateFixed, Search } from 'lucide-react'
import { type FormEvent, useRef, useState } from 'react'
import { useBusyWhile } from '../../core'
import { isValidCivilDate } from '../../lib/civilDate'
import { plannerDesktop } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { dateField } from '../controls/forms'
import { PlannerDialog } from '../controls/PlannerDialog'
import { TextArea } from '../controls/TextArea'
import { UnsavedNotice } from '../controls/UnsavedNotice'
import { useRequest } from '../controls/useRequest'
import type { JournalEntry } from './journalEntries'
import { type City, fetchCurrentTemperature, readDevicePosition, searchCities } from './journalWeather'
import type { JournalDraft } from './noteChanges'
import { diaryFormOf } from './unsavedDiary'
import { useUnsavedDiary } from './useUnsavedDiary'

const lookupTimeoutMs = 18_000
const weatherHint = '天气按需查询，也可以手动填写；不会后台定位。历史日记请填当时的天气，当前查询不代表历史天气。'

interface JournalEditorProps {
  /** As it was when the editor opened; absent for a new one. */
  entry?: JournalEntry
  /** As it is now, unless it has been deleted. */
  current?: JournalEntry
  /** False when it is not kept: the editor stays open. */
  onSave(draft: JournalDraft): boolean
  onClose(): void
  notify(text: string): void
}

export function JournalEditor({ entry, current, onSave, onClose, notify }: JournalEditorProps) {
  // Taken once, at the first render, so the starting form stays the same while the editor is open,
  // even if `entry` changes meanwhile.
  const [opened] = useState(() => diaryFormOf(entry, new Date()))
  // The callback reads `text`, which is declared further down, so it must not be called during the
  // hook call itself. A draft of blanks gives no notice.
  const { draft, isLeftOver, change, drop, save } = useUnsavedDiary(opened, unsavedText => text && notify(unsavedText))
  const [cities, setCities] = useState<City[]>([])
  const { busy, message, setMessage, request } = useRequest(lookupTimeoutMs, '查询超时，请手动填写。')
  // Trimmed for the checks alone: the draft keeps its outer spaces, while a text of blanks counts
  // as empty and disables the save button.
  const text = draft.text.trim()
  const status = useRef<HTMLParagraphElement>(null)
  // The page counts as busy for as long as the editor is mounted, whether or not anything was
  // typed.
  useBusyWhile(true)

  const lookUp: typeof request = ask => {
    // The button that has the focus is about to be disabled.
    status.current?.focus({ preventScroll: true })
    return request(ask)
  }
  const findCities = async () => {
    const found = await lookUp(signal => searchCities(draft.city, signal))
    // No result and an empty one differ: a missing result ends here and leaves earlier city
    // buttons up, while an empty array is truthy, clears them and brings its own message.
    if (!found) return
    setCities(found)
    if (!found.length) setMessage('没有找到这个城市，可以试试拼音，也可以直接手动填写。')
  }
  const chooseCity = async (city: City) => {
    const measured = await lookUp(signal => fetchCurrentTemperature(city, signal))
    if (!measured) return
    // The name found replaces what was typed as the city, and the measurement fills in the weather
    // and the time zone in the same change.
    change({ city: city.name, ...measured })
    setCities([])
    setMessage('已记录查询时的温度。不会随以后天气变化。')
  }
  const measureHere = async () => {
    const measured = await lookUp(async signal => {
      const position = await readDevicePosition()
      // The position is read without the signal, so an abort cannot interrupt it. This check keeps
      // a late position from starting a temperature fetch for a request that was given up.
      signal.throwIfAborted()
      return fetchCurrentTemperature(position, signal)
    })
    if (!measured) return
    // No city name is set here, so one typed before stays.
    change(measured)
    setMessage('已读取当前位置温度；城市名称请自行填写。坐标不会写入日记或同步。')
  }

  const submit = (event: FormEvent) => {
    event.preventDefault()
    // `required` accepts a text of spaces, hence the check of the trimmed one. `current` is passed
    // rather than `entry`, so that saving starts from what the entry has become while the dialog
    // was open.
    if (text && isValidCivilDate(draft.date)) save(current, onSave)
  }

  // A click on the backdrop does not close the dialog. The city search needs two characters after
  // trimming, so "广州" is just enough. The status line prefers progress, then the last message,
  // then the hint.
  return (
    <PlannerDialog
      title={entry ? '编辑日记' : '写点什么'}
      label={entry ? '编辑日记' : '写日记'}
      closeLabel="关闭编辑"
      onClose={onClose}
      closesOnBackdrop={false}
      wide
    >
      <form onSubmit={submit} className="grid grid-cols-1 gap-4">
        {isLeftOver && <UnsavedNotice onDrop={drop} />}
        <TextArea
          aria-label="日记内容"
          placeholder="把这一刻留下来…"
          rows={7}
          maxLength={20_000}
          required
          autoFocus
          value={draft.text}
          onChange={event => change({ text: event.target.value })}
          className="max-h-[50dvh] min-h-48 text-lg"
        />
        <TextField
          {...dateField}
          label="日记日期"
          required
          disabled={draft.legacy}
          value={draft.date}
          onChange={event => change({ date: event.target.value })}
        />
        <div className="grid field-columns gap-3">
          <TextField
            label="城市"
            maxLength={50}
            placeholder="例如：广州"
            value={draft.city}
            onChange={event => change({ city: event.target.value })}
          />
          <TextField
            label="温度 / 天气"
            maxLength={40}
            placeholder="例如：30°C"
            value={draft.weather}
            onChange={event => change({ weather: event.target.value })}
          />
        </div>
        <div className="grid gap-2">
          <div className="grid field-columns gap-3">
            <Button className="px-2! text-sm" disabled={busy || draft.city.trim().length < 2} onClick={findCities}>
              <Search size={18} aria-hidden />
              搜索城市天气
            </Button>
            {!plannerDesktop() && (
              <Button className="px-2! text-sm" disabled={busy} onClick={measureHere}>
                <LocateFixed size={18} aria-hidden />
                定位读取温度
              </Button>
            )}
          </div>
          <p ref={status} role="status" tabIndex={-1} className="text-sm text-pretty text-soft outline-none">
            {busy ? '正在查询…' : message || weatherHint}
          </p>
          {cities.length > 0 && (
            <div className="grid field-columns gap-3">
              {cities.map(city => (
                <button
                  key={`${city.latitude} ${city.longitude}`}
                  type="button"
                  disabled={busy}
                  onClick={() => chooseCity(city)}
                  className="grid min-h-touch content-center rounded-md bg-accent-well px-3 py-1.5 text-left font-medium text-accent"
                >
                  {city.name} <small className="text-xs font-normal text-soft">{city.region}</small>
                </button>
              ))}
            </div>
          )}
          <p className="text-xs text-soft">当前记录时区：{draft.timeZone} · 天气数据 Open-Meteo</p>
        </div>
        <Button type="submit" look="primary" disabled={!text}>
          保存日记
        </Button>
      </form>
    </PlannerDialog>
  )
}
