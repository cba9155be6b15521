/*
 * Draws the settings as one list of rows, which open a dialog, start a file action, switch colours
 * in place or hand over to the account. File work goes through `useCalmFiles`, dialogs and colours
 * through `useCalm`. `BeforeImportRow` follows a stored note that can change while the panel is
 * open, so it watches that note by itself. The small row components at the end give the rows their
 * common look.
 */
import {
  Bell,
  ChevronRight,
  CloudUpload,
  Download,
  FileInput,
  History,
  Info,
  LogIn,
  LogOut,
  type LucideIcon,
  MoonStar,
  Palette,
  Share2,
  Trash2,
} from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { observeBeforeImport, readBeforeImportNote, useAccount } from '../../accounts'
import { useAppContext } from '../../core'
import { Switch } from '../../ui/Switch'
import { ConfirmDialog } from '../controls/ConfirmDialog'
import { useCalm } from '../useCalm'
import { ThemeSwitch } from './ThemeSwitch'
import { useCalmFiles } from './useCalmFiles'

export function SettingsPanel() {
  const { openDialog, isJournalDark, setJournalDark } = useCalm()
  const { deletedTasks } = useAppContext()
  const { session, syncStatus, cloudConfigured, signOut } = useAccount()
  const { exportShellFile } = useCalmFiles()
  // Only for somebody without a session; with one, the row shows the live sync status instead.
  const localHint = cloudConfigured ? '登录账户，跨设备保存' : '先本机使用，云服务待连接'
  // The last row calls `signOut` in both states, as that is also the way to the sign-in when there
  // is no session. Only its icon and words change.
  return (
    <section aria-label="设置" className="ruled rounded-lg bg-surface px-5 py-1 shadow-card lg:px-6">
      <ActionRow
        icon={CloudUpload}
        title="账户与同步"
        hint={session ? syncStatus : localHint}
        onPress={() => openDialog({ type: 'cloud' })}
      />
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-3 py-3.5">
        <div className="flex items-center gap-4">
          <RowIcon icon={Palette} />
          <RowText title="系统颜色" hint="整个应用的外观" />
        </div>
        {/* The switch's icons would not fit beside the words. */}
        <ThemeSwitch className="max-sm:w-full max-[1001px]:[&_svg]:hidden" />
      </div>
      <div className="flex items-center gap-4 py-2">
        <RowIcon icon={MoonStar} />
        <div className="grow">
          <Switch
            label="日记夜读"
            hint="只让日记卡片保持深色，截图也更安静"
            checked={isJournalDark}
            onChange={setJournalDark}
          />
        </div>
      </div>
      <ActionRow
        icon={Download}
        title="导出完整备份"
        hint="包含计划、日记、习惯和个人资料，不包含密码"
        onPress={() => exportShellFile('backup')}
      />
      <ActionRow
        icon={Share2}
        title="分享计划文件"
        hint="包含所有待办、习惯、目标和它们的备注，不含日记和个人资料"
        onPress={() => exportShellFile('share')}
      />
      <ImportRow />
      <BeforeImportRow />
      <ActionRow
        icon={Bell}
        title="提醒设置"
        hint="提醒默认关闭，按需要开启"
        onPress={() => openDialog({ type: 'reminders' })}
      />
      <ActionRow
        icon={Trash2}
        title="回收站"
        hint={`${deletedTasks.length} 件事项可恢复`}
        onPress={() => openDialog({ type: 'recycle' })}
      />
      <ActionRow
        icon={Info}
        title="关于与更新"
        hint="查看当前版本，检查新版安装包"
        onPress={() => openDialog({ type: 'about' })}
      />
      <ActionRow
        icon={session ? LogOut : LogIn}
        title={session ? '退出账户' : '登录 / 注册'}
        hint={session ? '计划保存在账户中，下次登录可取回' : '连接账户后，可在不同设备间同步'}
        onPress={signOut}
      />
    </section>
  )
}

/**
 * The visible row passes its press on to a hidden file input. The click has to come straight from
 * the press, because browsers open a file chooser only on a user's action.
 */
function ImportRow() {
  const { openImportFile } = useCalmFiles()
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <ActionRow
        icon={FileInput}
        title="导入数据"
        hint="检查内容后合并，导入前会保留一份备份"
        onPress={() => chooser.current?.click()}
      />
      <input
        ref={chooser}
        type="file"
        accept="application/json,.json"
        hidden
        onChange={({ target }) => {
          // Absent when nothing was chosen, and then no import opens.
          const file = target.files?.[0]
          // The `File` taken here stays readable after the input is cleared below.
          if (file) openImportFile(file)
          // So that the same file can be chosen again.
          target.value = ''
        }}
      />
    </>
  )
}

/** There while a copy of that planner is kept. Once somebody has gone back, the copy leads to what was taken back then. */
function BeforeImportRow() {
  const { goBackBeforeImport, saveBeforeImport } = useCalmFiles()
  // Read while rendering for the first time, so the row doesn't pop in later.
  const [copy, setCopy] = useState(() => readBeforeImportNote())
  const [isAsking, setAsking] = useState(false)
  // The arrow returns what `observeBeforeImport` gives back, which React then runs as the cleanup
  // when the row goes.
  useEffect(() => observeBeforeImport(() => setCopy(readBeforeImportNote())), [])
  // Has to stay below the hooks: returning before them would change their number between renders,
  // which React doesn't allow.
  if (!copy) return null
  // `hasImport` picks the words: true for content that was taken back, false for the planner from
  // before the import.
  const { hasImport, isFileOnly } = copy
  const time = copy.madeAt.toLocaleString('zh-CN', { dateStyle: 'long', timeStyle: 'short' })
  // Saving a file replaces nothing in the planner, so this row acts at once, without a question.
  if (isFileOnly) {
    return (
      <ActionRow
        icon={Download}
        title={hasImport ? '保存撤回的内容' : '保存导入之前的内容'}
        hint={`${time} 的内容。之后收到了其他设备的内容，只能存成文件`}
        onPress={saveBeforeImport}
      />
    )
  }
  const title = hasImport ? '恢复撤回的内容' : '回到导入之前'
  // Going back undoes later changes too, so the press only opens the question. Both use the same
  // title, so they can't drift apart.
  return (
    <>
      <ActionRow icon={History} title={title} hint={`${time} 的内容`} onPress={() => setAsking(true)} />
      {isAsking && (
        <ConfirmDialog
          title={title}
          question={`计划和日记会变回 ${time} 的样子，之后做的改动也会一起撤回。现在的内容会先存成一个文件。`}
          onConfirm={goBackBeforeImport}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}

interface RowTextProps {
  title: string
  hint: string
}

/**
 * `min-w-0` lets long words wrap inside the flex row instead of pushing the arrow out.
 */
const RowText = ({ title, hint }: RowTextProps) => (
  <span className="min-w-0">
    <span className="block">{title}</span>
    <span className="block text-sm text-soft">{hint}</span>
  </span>
)

/**
 * Renamed with a capital because JSX takes a lower-case name for an HTML tag. Hidden from screen
 * readers, as the title beside it says the same.
 */
const RowIcon = ({ icon: Icon }: { icon: LucideIcon }) => (
  <Icon size={20} strokeWidth={1.7} className="shrink-0 text-soft" aria-hidden />
)

interface ActionRowProps extends RowTextProps {
  icon: LucideIcon
  onPress(): void
}

/**
 * What is left in `text` is just the title and hint, so it can be spread into `RowText`. A prop
 * added to `ActionRowProps` must be taken out here, or it is passed on as well.
 */
function ActionRow({ icon, onPress, ...text }: ActionRowProps) {
  // The `button` type keeps a press from submitting a form around it. The negative offset draws
  // the focus outline inside the row.
  return (
    <button
      type="button"
      onClick={onPress}
      className="group flex w-full items-center gap-4 py-3.5 text-left -outline-offset-2 transition-colors hover:text-accent"
    >
      <RowIcon icon={icon} />
      <RowText {...text} />
      <ChevronRight size={18} className="ml-auto shrink-0 text-soft group-hover:text-accent" aria-hidden />
    </button>
  )
}
