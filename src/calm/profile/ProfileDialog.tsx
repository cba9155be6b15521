/*
 * Edits the avatar, nickname, handle and quote of the profile. The form works on a kept copy, and
 * a chosen picture is shrunk and put into that copy before anything is saved. On save, the typed
 * values are compared with the profile as it was at opening, and only the differences are written
 * over the latest one.
 */
import { useState } from 'react'
import type { HushProfile } from '../../accounts'
import { changedFields } from '../../lib/changedFields'
import { stampAfter } from '../../lib/mergeStamp'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useKeptFields, withTexts } from '../controls/forms'
import { UnsavedNotice } from '../controls/UnsavedNotice'
import { CalmModal } from '../frame/CalmModal'
import { useCalm } from '../useCalm'
import { notSavedText } from '../useStoredState'
import { readAvatarFile } from './avatarFile'
import { ProfileAvatar } from './ProfileAvatar'

export function ProfileDialog() {
  const { profile, setProfile, closeDialog, showShellToast } = useCalm()
  // The state keeps the profile of the first render as the base for comparison. If the profile
  // changes elsewhere meanwhile, this base must not move, or untouched fields would look like
  // edits.
  const [opened] = useState(profile)
  const { form, field, change, isLeftOver, drop, end } = useKeptFields('profile', () => {
    const { avatar, nickname, handle, quote } = opened
    return { avatar, nickname, handle, quote }
  })
  const { avatar } = form
  const [isReading, setReading] = useState(false)

  async function choosePicture(file: File) {
    // This disables the save button, so the form cannot be submitted with the old picture while
    // the new one is still being read.
    setReading(true)
    try {
      const picture = await readAvatarFile(file)
      change({ avatar: picture })
    } catch (error) {
      // `readAvatarFile` fails with texts meant for the user, so they are shown as they are.
      // `change` was not reached then, and the avatar before stays.
      showShellToast((error as Error).message)
    } finally {
      setReading(false)
    }
  }

  const save = withTexts(textOf => {
    // The avatar has no text field and comes from the form state. Capitals are accepted while
    // typing but stored in lower case: `My_Name` becomes `my_name`.
    const typed = {
      avatar,
      nickname: textOf('nickname'),
      handle: textOf('handle').toLowerCase(),
      quote: textOf('quote'),
    }
    const changes = changedFields<Partial<HushProfile>>(opened, typed)
    // If only the nickname was edited, a quote that has changed elsewhere since opening survives,
    // because it comes from `latest`. Without any change `latest` is returned as it is, so a mere
    // press on save does not make the profile look newer.
    const isKept = setProfile(latest =>
      Object.keys(changes).length > 0
        ? { ...latest, ...changes, updatedAt: stampAfter(new Date(), latest.updatedAt) }
        : latest,
    )
    // If the profile could not be stored, the dialog and the typed fields stay for another try.
    if (isKept) {
      end()
      closeDialog()
    }
    showShellToast(isKept ? '资料已保存。' : notSavedText)
  })

  return (
    <CalmModal title="编辑个人资料">
      <form onSubmit={save} className="grid grid-cols-1 gap-4">
        {isLeftOver && <UnsavedNotice onDrop={drop} />}
        <div className="flex flex-wrap items-center gap-x-5 gap-y-3">
          <ProfileAvatar profile={{ ...profile, avatar }} size="large" withAlternative />
          <div className="grid justify-items-start">
            <label className="relative inline-flex min-h-touch cursor-pointer items-center rounded-md border bg-surface px-4 font-medium transition-colors hover:bg-well has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-accent">
              {isReading ? '处理图片…' : '换一张头像'}
              <input
                type="file"
                accept="image/png,image/jpeg,image/webp"
                className="sr-only"
                onChange={({ target }) => {
                  const file = target.files?.[0]
                  // `files` is empty when the user cancels the file picker, and the avatar then
                  // stays as it is.
                  if (file) choosePicture(file)
                  // So that the same file can be chosen again.
                  target.value = ''
                }}
              />
            </label>
            <Button look="text" onClick={() => change({ avatar: '' })}>
              恢复文字头像
            </Button>
          </div>
        </div>
        <TextField {...field('nickname')} label="昵称" required maxLength={24} />
        <TextField
          {...field('handle')}
          label="个人代码"
          hint="用于日记署名，3–24 个字母、数字、下划线或短横线。"
          required
          minLength={3}
          maxLength={24}
          pattern="[a-zA-Z0-9_\-]{3,24}"
          autoCapitalize="none"
          spellCheck={false}
        />
        <TextField {...field('quote')} label="给自己的一句话" maxLength={120} placeholder="不必用力，慢慢往前。" />
        <Button type="submit" look="primary" className="mt-2" disabled={isReading}>
          保存资料
        </Button>
      </form>
    </CalmModal>
  )
}
