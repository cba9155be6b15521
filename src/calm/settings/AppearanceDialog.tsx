/*
 * Puts two separate colour choices together: the theme of the whole application, and dark journal
 * cards within a light one. Both take effect at once through `useCalm`, so there is nothing to
 * confirm.
 */
import { Switch } from '../../ui/Switch'
import { CalmModal } from '../frame/CalmModal'
import { useCalm } from '../useCalm'
import { ThemeSwitch } from './ThemeSwitch'

export function AppearanceDialog() {
  const { isJournalDark, setJournalDark } = useCalm()
  return (
    <CalmModal title="外观设置">
      <h3 className="font-semibold">系统颜色</h3>
      <p className="text-soft">浅色、深色，或者自动跟着你的设备。</p>
      <ThemeSwitch className="mt-3" />
      <div className="mt-4 border-t pt-3">
        <Switch
          label="日记夜读"
          hint="整个应用浅色时，日记卡片也能单独保持深色。"
          checked={isJournalDark}
          onChange={setJournalDark}
        />
      </div>
    </CalmModal>
  )
}
