/*
 * Edits a draft of one journal entry and hands it to `onSave`; nothing is stored from here. The
 * lookups share one `useRequest`, and with it the busy state and the status line. Searching fills
 * `cities`, choosing one of them brings its temperature into the draft, and measuring here does so
 * from the device's position. A lookup without a result leaves the draft as it is.
 */
import { LocateFixed, Search } from 'lucide-react'
import { type FormEvent, useEffect, useState } from 'react'
import { reportBusy } from '../../core'
import { isValidCivilDate, toDateKey } from '../../lib/civilDate'
import { deviceTimeZone } from '../../lib/timeZone'
import { plannerDesktop } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { TextField } from '../../ui/TextField'
import type { JournalDraft } from '../noteChanges'
import { TextArea } from '../TextArea'
import { useRequest } from '../useRequest'
import type { JournalEntry } from './journalEntries'
import { type City, fetchCurrentTemperature, readDevicePosition, searchCities } from './journalWeather'

const lookupTimeoutMs = 18_000
const weatherHint = '天气按需查询，也可以手动填写；不会后台定位。历史日记请填当时的天气，当前查询不代表历史天气。'

/**
 * Picks the fields one by one, so that likes, pins and comments of the entry don't travel through
 * the draft. An empty time zone is replaced by the device's, while an empty city stays empty.
 */
const draftOf = (entry: JournalEntry | undefined): JournalDraft => ({
  id: entry?.id,
  legacy: entry?.legacy ?? false,
  text: entry?.text ?? '',
  date: entry?.date ?? toDateKey(new Date()),
  city: entry?.city ?? '',
  weather: entry?.weather ?? '',
  timeZone: entry?.timeZone || deviceTimeZone(),
})

interface JournalEditorProps {
  /** Absent for a new one. */
  entry?: JournalEntry
  /** Closes the editor when the entry is kept. */
  onSave(draft: JournalDraft): void
  onClose(): void
}

export function JournalEditor({ entry, onSave, onClose }: JournalEditorProps) {
  // Read once, on mounting: an `entry` that changes later doesn't overwrite what is being written.
  const [draft, setDraft] = useState(() => draftOf(entry))
  const [cities, setCities] = useState<City[]>([])
  const { busy, message, setMessage, request } = useRequest(lookupTimeoutMs, '查询超时，请手动填写。')
  // Builds on the latest draft rather than that of the render. A lookup may end after more has
  // been typed, and would otherwise put the older text back.
  const change = (fields: Partial<JournalDraft>) => setDraft(latest => ({ ...latest, ...fields }))
  // To `required`, a few spaces are a text. The button and `save` go by this trimmed one instead.
  const text = draft.text.trim()

  // Nothing may replace the page while somebody writes.
  useEffect(() => reportBusy(() => true), [])

  const findCities = async () => {
    const found = await request(signal => searchCities(draft.city, signal))
    // An empty array is truthy and passes: it clears the earlier list and leads to the message
    // below. Without any answer, the earlier cities stay to choose from.
    if (!found) return
    setCities(found)
    if (!found.length) setMessage('没有找到这个城市，可以试试拼音，也可以直接手动填写。')
  }
  const chooseCity = async (city: City) => {
    const measured = await request(signal => fetchCurrentTemperature(city, signal))
    if (!measured) return
    // The name of the chosen city replaces what was typed to find it, so that place and
    // temperature belong together.
    change({ city: city.name, ...measured })
    setCities([])
    setMessage('已记录查询时的温度。不会随以后天气变化。')
  }
  const measureHere = async () => {
    const measured = await request(async signal => {
      const position = await readDevicePosition()
      // `readDevicePosition` gets no signal and may answer after the request was given up. This
      // stops the weather from being fetched then.
      signal.throwIfAborted()
      return fetchCurrentTemperature(position, signal)
    })
    if (!measured) return
    // The city stays as typed, because a position brings no name.
    change(measured)
    setMessage('已读取当前位置温度；城市名称请自行填写。坐标不会写入日记或同步。')
  }

  const save = (event: FormEvent) => {
    event.preventDefault()
    // Browsers don't validate a disabled field, and the date of a `legacy` entry is one, so the
    // date is checked here as well.
    if (!text || !isValidCivilDate(draft.date)) return
    // Trimmed only now: doing so at each keystroke would swallow the space between two words.
    onSave({ ...draft, text, city: draft.city.trim(), weather: draft.weather.trim() })
  }

  // A click beside the dialog doesn't close it, since the draft lives in this component and would
  // go with it.
  return (
    <Dialog
      title={entry ? '编辑日记' : '写点什么'}
      label={entry ? '编辑日记' : '写日记'}
      closeLabel="关闭编辑"
      onClose={onClose}
      closesOnBackdrop={false}
      wide
    >
      <form onSubmit={save} className="grid grid-cols-1 gap-5">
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
          type="date"
          label="日记日期"
          required
          disabled={draft.legacy}
          value={draft.date}
          onChange={event => change({ date: event.target.value })}
        />
        <div className="grid grid-cols-2 gap-3">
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
          <div className="grid grid-cols-2 gap-3">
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
          {cities.length > 0 && (
            <div className="flex flex-wrap gap-2">
              {cities.map(city => (
                <Button
                  key={`${city.latitude} ${city.longitude}`}
                  look="text"
                  disabled={busy}
                  onClick={() => chooseCity(city)}
                >
                  {city.name} <small className="text-soft">{city.region}</small>
                </Button>
              ))}
            </div>
          )}
          <p role="status" className="text-sm text-soft">
            {busy ? '正在查询…' : message || weatherHint}
          </p>
          <p className="text-sm text-soft">当前记录时区：{draft.timeZone} · 天气数据 Open-Meteo</p>
        </div>
        <Button type="submit" look="primary" disabled={!text}>
          保存日记
        </Button>
      </form>
    </Dialog>
  )
}
