/*
 * Draws the form for signing in, signing up, recovering a password and setting a new one, all from
 * one component whose mode picks texts and fields. It keeps no state of its own: what is typed
 * lives in the fields until a submission hands it over as FormData, and busy, message and mode
 * come back as props. The ways past the form, as a guest or into the classic layout, are callbacks
 * too.
 */
import { Info } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { languageDisplayName, reportBusy } from '../core'
import { Button, buttonLook } from '../ui/Button'
import { TextField } from '../ui/TextField'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import type { AccountMode } from './accountForm'
import { GateScreen } from './GateScreen'
import { mailRecoveryEnabled } from './hostedClient'
import { PasswordField } from './PasswordField'

/**
 * `turn` is the mode that the text button leads to, and its label. From 'update' it leads to
 * 'login', which for somebody with a session means the planner, since Entrance shows them the form
 * in 'update' alone.
 */
const texts: Record<AccountMode, { title: string; subtitle: string; submit: string; turn: [AccountMode, string] }> = {
  login: {
    title: '欢迎回来',
    subtitle: '给今天一点秩序，也给自己一点空间。',
    submit: '登录',
    turn: ['register', '还没有账号？注册'],
  },
  register: {
    title: '创建你的账户',
    subtitle: '让今天有个轻松的开始。',
    submit: '注册并继续',
    turn: ['login', '已有账号？登录'],
  },
  recover: {
    title: '找回密码',
    subtitle: '输入邮箱，我们会发送密码重置链接。',
    submit: '发送重置邮件',
    turn: ['login', '返回我的空间'],
  },
  update: {
    title: '设置新密码',
    subtitle: '新密码至少 8 位。',
    submit: '保存新密码',
    turn: ['login', '返回我的空间'],
  },
}

export interface AccountScreenProps {
  mode: AccountMode
  /** Without an account service there is only the planner on this device. */
  cloudConfigured: boolean
  /**
   * Changes the label of the submit button and its aria-disabled, which, unlike disabled, keeps
   * the button focusable and does not by itself stop a submission.
   */
  busy: boolean
  /**
   * Empty when there is nothing to tell.
   */
  message: string
  onTurn(mode: AccountMode): void
  onSubmit(form: FormData): void
  onGuest(): void
  /** For the other layout, which is a page of its own. False when the user has to stay. */
  onLeaveAsGuest(): boolean
}

/**
 * Without an account service the submit button is disabled and the primary look moves to the way
 * that works: the guest button for readers of Chinese, the door to the classic layout for others.
 * While no language is known, readsChinese is undefined and the door shows.
 */
export function AccountScreen({
  mode,
  cloudConfigured,
  busy,
  message,
  onTurn,
  onSubmit,
  onGuest,
  onLeaveAsGuest,
}: AccountScreenProps) {
  const { title, subtitle, submit, turn } = texts[mode]
  // Also while the texts of that language are still on their way.
  const readsChinese = useTranslation().i18n.language?.startsWith('zh')
  // The fields are uncontrolled, so the report reads them through this ref at the moment it is
  // asked. With 'ann@' in one field the page is busy; with only empty texts, or no form, it is
  // not.
  const form = useRef<HTMLFormElement>(null)
  // A new version of the page waits for whoever has gone to look up a password.
  useEffect(() => reportBusy(() => [...new FormData(form.current ?? undefined).values()].some(Boolean)), [])
  return (
    <GateScreen>
      <p className="mt-3 text-xs tracking-widest text-soft">HUSH · YOUR DUZARUZ</p>
      {!readsChinese && mode !== 'update' && (
        <OwnLanguageDoor look={cloudConfigured ? 'plain' : 'primary'} onLeave={onLeaveAsGuest} />
      )}
      <h1 className="mt-1 text-2xl font-semibold">{title}</h1>
      <p className="text-soft">{subtitle}</p>
      <form
        ref={form}
        className="mt-5 grid gap-3 text-left"
        onSubmit={event => {
          // Without this the browser would load the page anew. The event comes only after the
          // browser's own checks, such as required fields and the length of passwords, have
          // passed.
          event.preventDefault()
          onSubmit(new FormData(event.currentTarget))
        }}
      >
        <Fields mode={mode} />
        <Button type="submit" look="primary" className="mt-2" disabled={!cloudConfigured} aria-disabled={busy}>
          {busy ? '请稍等…' : submit}
        </Button>
      </form>
      {!cloudConfigured && <Note>云端账户正在准备中。你可以先本机体验，计划会保存在这台设备。</Note>}
      <Message text={message} />
      <Button look="text" className="mt-2" onClick={() => onTurn(turn[0])}>
        {turn[1]}
      </Button>
      {cloudConfigured && !mailRecoveryEnabled && (
        <Note>请填写自己的真实邮箱。此测试版暂不验证邮箱归属，邮件找回尚未开放，请妥善保管密码。</Note>
      )}
      {mode !== 'update' && (
        <Button look={cloudConfigured || !readsChinese ? 'plain' : 'primary'} className="mt-5 w-full" onClick={onGuest}>
          先本机体验
        </Button>
      )}
    </GateScreen>
  )
}

/** This screen and the calm layout speak Chinese alone: whoever reads another language gets into the classic layout. */
function OwnLanguageDoor({ look, onLeave }: { look: 'plain' | 'primary'; onLeave(): boolean }) {
  const { t } = useTranslation()
  // GateScreen marks everything inside it as Chinese, so this block has to name its own language
  // for screen readers and fonts.
  const language = useLanguage()
  return (
    <div lang={language} className="my-4 border-b pb-4">
      <a
        href="/?layout=classic"
        onClick={event => {
          // The answer has to come at once, before the browser follows the link: false keeps the
          // user on this page.
          if (!onLeave()) event.preventDefault()
        }}
        className={`${buttonLook(look)} w-full`}
      >
        {t('onboarding.justGetStarted')} ({languageDisplayName(language)})
      </a>
      <p className="mt-1 text-sm text-balance text-soft">{t('onboarding.welcomeLocal')}</p>
    </div>
  )
}

const Note = ({ children }: { children: ReactNode }) => (
  <p className="mt-3 text-sm text-balance break-keep wrap-anywhere text-soft">{children}</p>
)

/** Under a long form it would come up below the edge of a small screen. */
function Message({ text }: { text: string }) {
  const box = useRef<HTMLParagraphElement>(null)
  // Scrolls only for a new text, as the same message twice in a row does not run the effect again.
  // 'nearest' leaves the page alone when the message is already in view.
  useEffect(() => {
    if (text) box.current?.scrollIntoView({ block: 'nearest' })
  }, [text])
  // The paragraph stays while it is empty, because screen readers announce changes inside a status
  // that is already there.
  return (
    <p ref={box} role="status" className="scroll-mb-4 font-medium text-gold not-empty:mt-4">
      {text && <Info size={18} aria-hidden className="mr-1.5 inline align-[-3px]" />}
      {text}
    </p>
  )
}

/**
 * The names are those that submitAccountForm reads, and a field that is not drawn reads as empty
 * there. Registering shows all four, 'recover' only the address, 'update' only the password.
 */
function Fields({ mode }: { mode: AccountMode }) {
  // Also true for 'recover', where it has no effect, since no password field is drawn.
  const isNew = mode !== 'login'
  // The address keeps its place among the children, so it survives a turn from 'login' to
  // 'register'. The password has the mode as its key: each mode starts with an empty one.
  return (
    <>
      {mode === 'register' && (
        <TextField
          name="nickname"
          label="昵称"
          required
          maxLength={24}
          placeholder="怎么称呼你"
          autoComplete="nickname"
        />
      )}
      {mode !== 'update' && (
        <TextField
          name="email"
          label="邮箱"
          type="email"
          required
          maxLength={254}
          placeholder="you@example.com"
          autoComplete="email"
        />
      )}
      {mode !== 'recover' && (
        <PasswordField
          key={mode}
          name="password"
          label={mode === 'update' ? '新密码' : '密码'}
          autoComplete={isNew ? 'new-password' : 'current-password'}
          placeholder="至少 8 位"
        />
      )}
      {mode === 'register' && (
        <PasswordField
          name="confirmation"
          label="再输一次密码"
          toggleName="确认密码"
          autoComplete="new-password"
          placeholder="确认密码"
        />
      )}
    </>
  )
}
