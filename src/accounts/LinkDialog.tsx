import { Button } from '../ui/Button'
import { Dialog } from '../ui/Dialog'
import type { MailLink } from './mailLink'

interface LinkDialogProps {
  link: MailLink
  /** What becomes of whoever uses the planner now. */
  consequence: string
  onAnswer(agrees: boolean): void
}

/** Asks whether the owner of a link that has opened the page is to be signed in. */
export function LinkDialog({ link, consequence, onAnswer }: LinkDialogProps) {
  const isLost = 'failure' in link
  return (
    <Dialog title="来自邮件的链接" closeLabel="关闭" level={60} onClose={() => onAnswer(false)}>
      {isLost ? (
        <p>{link.failure}</p>
      ) : (
        <>
          <p className="wrap-anywhere">
            这个链接会在这里登录 <strong>{link.email}</strong>
            {link.isRecovery && '，然后设置新密码'}。如果不是你自己要求的邮件，请取消。
          </p>
          {consequence && <p className="mt-3">{consequence}</p>}
        </>
      )}
      <div className="mt-6 flex justify-end gap-3">
        <Button onClick={() => onAnswer(false)}>{isLost ? '知道了' : '取消'}</Button>
        {!isLost && (
          <Button look="primary" onClick={() => onAnswer(true)}>
            登录
          </Button>
        )}
      </div>
    </Dialog>
  )
}
