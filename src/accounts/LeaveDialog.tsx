import { Button } from '../ui/Button'
import { Dialog } from '../ui/Dialog'

/** Asks before the plans of an account that lack some of the work here leave the device. */
export function LeaveDialog({ onAnswer }: { onAnswer(agrees: boolean): void }) {
  return (
    <Dialog title="退出账户" closeLabel="关闭" level={60} onClose={() => onAnswer(false)}>
      <p>还有未同步的内容。确定会先下载一份本机备份再退出；取消会留在当前页面。</p>
      <div className="mt-6 flex justify-end gap-3">
        <Button onClick={() => onAnswer(false)}>取消</Button>
        <Button look="primary" onClick={() => onAnswer(true)}>
          确定
        </Button>
      </div>
    </Dialog>
  )
}
