/*
 * Draws the wide buttons of the backup menu, and a variant that lets the user choose a file. There
 * the visible button clicks a hidden file input, whose change event goes to the sync context.
 */
import { type LucideIcon, Upload } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { useSyncContext } from '../core'

interface BackupOptionProps {
  Icon: LucideIcon
  label: string
  hint: string
  /**
   * Any falsy value leaves the badge out, so a caller can pass "condition && text".
   */
  mark?: ReactNode
  onPress(): void
}

/** One of the things that can be done with backups. */
export const BackupOption = ({ Icon, label, hint, mark, onPress }: BackupOptionProps) => (
  <button
    type="button"
    onClick={onPress}
    className="flex w-full items-center gap-4 rounded-md border px-4 py-3 text-left transition-colors hover:bg-well"
  >
    <Icon size={20} className="shrink-0 text-accent" />
    <span className="grow">
      <span className="block font-medium">{label}</span>
      <span className="block text-sm text-soft">{hint}</span>
    </span>
    {mark && <span className="shrink-0 rounded-full bg-green/15 px-2 text-xs/5 text-green">{mark}</span>}
  </button>
)

/** Lets the user choose the file to go back to. */
export function BackupFileOption(texts: Pick<BackupOptionProps, 'label' | 'hint'>) {
  const { handleBackupFileSelect } = useSyncContext()
  // Needed to reach the hidden input from the button. Its "accept" only narrows what the chooser
  // suggests: the handler can still be given a file that isn't JSON.
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <BackupOption Icon={Upload} {...texts} onPress={() => chooser.current?.click()} />
      <input ref={chooser} type="file" accept=".json" hidden onChange={handleBackupFileSelect} />
    </>
  )
}
