/*
 * Edits the reminder settings in the feature context and asks for permission to notify. Changes go
 * through updater functions, so each builds on the latest settings and not on those of the last
 * render. The permission comes from the phone shell where its bridge can ask, otherwise from the
 * browser.
 */
import { useFeatureContext } from '../../core'
import { phoneBridge } from '../../platform/bridges'
import { askForNotifications } from '../../platform/notifications'
import { Button } from '../../ui/Button'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { CalmModal } from '../frame/CalmModal'
import { useCalm } from '../useCalm'

export function RemindersDialog() {
  const { reminderSettings, setReminderSettings } = useFeatureContext()
  const requestShellNotifications = useNotificationRequest()
  // Moving the main switch either way also turns the weekly review off. The time field has only a
  // default value, so the stored time doesn't overwrite one that is half typed.
  return (
    <CalmModal title="提醒设置">
      <div className="grid grid-cols-1 gap-4">
        <Switch
          label="开启计划提醒"
          checked={reminderSettings.enabled}
          onChange={enabled =>
            setReminderSettings(settings => ({
              ...settings,
              enabled,
              weeklyReview: { ...settings.weeklyReview, enabled: false },
            }))
          }
        />
        <TextField
          type="time"
          label="全天待办提醒时间"
          defaultValue={reminderSettings.morningReminderTime}
          onChange={({ target }) => {
            // Empty while somebody is still typing it.
            if (target.value) setReminderSettings(settings => ({ ...settings, morningReminderTime: target.value }))
          }}
        />
        <Button onClick={requestShellNotifications}>设置系统通知权限</Button>
        <p className="text-sm text-soft">
          网页关闭后无法保证本机提醒；安卓安装版可使用系统提醒。V1 暂不发送短信或计划提醒邮件。
        </p>
      </div>
    </CalmModal>
  )
}

function useNotificationRequest() {
  const { setReminderSettings } = useFeatureContext()
  const { showShellToast } = useCalm()
  return async () => {
    try {
      const bridge = phoneBridge()
      if (bridge?.requestNotificationPermission) {
        // No answer is read from the bridge, so `browserNotifications` stays as it was and the
        // toast only points to the system's prompt.
        bridge.requestNotificationPermission()
        return showShellToast('请在系统提示中选择通知权限。')
      }
      const isAllowed = await askForNotifications()
      // Null means unsupported and changes no setting. False is a refusal and is stored below.
      if (isAllowed === null) return showShellToast('此设备暂不支持系统通知。')
      setReminderSettings(settings => ({ ...settings, browserNotifications: isAllowed }))
      showShellToast(isAllowed ? '已允许通知。' : '没有开启系统通知，仍可在应用内查看。')
    } catch {
      showShellToast('系统通知暂时不可用。')
    }
  }
}
