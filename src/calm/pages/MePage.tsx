/*
 * Puts together the user's own page: a notice of a newer release, the profile, four figures of the
 * month, the settings and a quote. Each section defined here reads its data from the contexts
 * itself, so the page passes nothing down. The notice and the profile only open dialogs, and
 * change nothing on their own.
 */
import { ArrowRight } from 'lucide-react'
import { useAccount } from '../../accounts'
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { PageHead } from '../controls/PageHead'
import { focusMinutesIn } from '../focus/focusLog'
import { useJournalEntries } from '../journal/useJournalEntries'
import { computePeriodStats } from '../periodFigures'
import { ProfileAvatar } from '../profile/ProfileAvatar'
import { SettingsPanel } from '../settings/SettingsPanel'
import { useCalm } from '../useCalm'

/** The user's own things: who they are, how the month goes, and every setting of the calm layout. */
export function MePage() {
  const { quote } = useCalm()
  return (
    <>
      <ReleaseBanner />
      <PageHead caption="YOUR OWN LITTLE SPACE" title="我的空间" line="按你的习惯，把这里调整成舒服的样子。" />
      <ProfilePanel />
      <MonthFigures />
      <SettingsPanel />
      <blockquote className="px-4 pt-4 text-center text-lg wrap-anywhere text-soft">{quote}</blockquote>
      <section aria-label="应用署名" className="pt-2 text-center text-sm text-soft">
        <p className="font-wordmark font-medium">HUSH’s Duzaruz</p>
        <p>由 HUSH 制作</p>
      </section>
    </>
  )
}

/**
 * The status element stays in the page even while it is empty: screen readers announce what is put
 * into an existing live region, but may miss one that arrives together with its text.
 * `empty:hidden` keeps the empty one from taking up space.
 */
function ReleaseBanner() {
  const { releaseCheck, openDialog } = useCalm()
  // There may be no result yet, hence the optional access below; the notice needs one that is
  // marked as newer.
  const { result } = releaseCheck
  return (
    <div role="status" className="empty:hidden">
      {result?.newer && (
        <div className="flex flex-wrap items-center justify-between gap-x-4 rounded-lg bg-accent-well px-5 py-2">
          <p className="py-1 font-medium">新版本 {result.release.versionName} 已发布</p>
          <Button look="text" className="-mx-3 px-3!" onClick={() => openDialog({ type: 'about' })}>
            查看更新说明与安装包
            <ArrowRight size={18} aria-hidden />
          </Button>
        </div>
      )}
    </div>
  )
}

function ProfilePanel() {
  const { profile, displayName, openDialog } = useCalm()
  // Without a session the panel says that the data is kept on this device, where it would
  // otherwise show the account's email.
  const { session } = useAccount()
  return (
    <section
      aria-label="个人资料"
      className="flex flex-wrap items-center gap-x-5 gap-y-4 rounded-lg bg-surface p-5 shadow-card lg:p-6"
    >
      <ProfileAvatar profile={profile} size="large" withAlternative />
      <div className="min-w-0 flex-1 basis-48">
        <h2 className="text-xl font-semibold wrap-anywhere">{displayName}</h2>
        <p className="wrap-anywhere text-soft">@{profile.handle}</p>
        <p className="mt-1 text-sm wrap-anywhere text-soft">
          {session ? session.user.email : '正在本机体验，数据保存在这台设备'}
        </p>
      </div>
      <Button className="max-sm:w-full" onClick={() => openDialog({ type: 'profile' })}>
        编辑资料
      </Button>
    </section>
  )
}

/** Always of the month of the selected day, as on the other pages. */
function MonthFigures() {
  const { habits, ownedBy, habitLogs, focusLog } = useFeatureContext()
  const { recordedTasksIn, selectedDay } = useCalm()
  const entries = useJournalEntries()
  // The first seven characters of a date key name its month: "2025-03-03" gives "2025-03". Tasks,
  // habits, entries and focus minutes are all asked for by this same key, so the four figures
  // cover one period.
  const month = selectedDay.slice(0, 7)
  // Habits that `ownedBy` turns down are left out before counting, while the logs are passed on
  // whole.
  const ownHabits = habits.filter(habit => ownedBy(habit))
  const stats = computePeriodStats(recordedTasksIn(month), ownHabits, habitLogs, entries, month)
  // The labels also serve as React keys, so no two may be the same. Focus minutes are rounded only
  // here, for display; the calendar rounds each day by itself, so its days need not add up to this
  // figure.
  const figures = [
    { label: '本月完成', value: stats.completed },
    { label: '完成率', value: `${stats.rate}%` },
    { label: '本月打卡', value: stats.habitCheckins },
    { label: '专注分钟', value: Math.round(focusMinutesIn(focusLog, month)) },
  ]
  return (
    <dl className="grid grid-cols-2 gap-4 desk:grid-cols-4 lg:gap-5">
      {figures.map(({ label, value }) => (
        <div key={label} className="flex flex-col-reverse rounded-lg bg-surface px-5 py-3 shadow-card lg:px-6 lg:py-4">
          <dt className="text-sm text-soft">{label}</dt>
          <dd className="text-2xl font-semibold tabular-nums">{value}</dd>
        </div>
      ))}
    </dl>
  )
}
