/*
 * Offers to drop an unsaved text, but only after a question: the button merely opens it, and
 * `onDrop` is left to its confirmation.
 */
import { useState } from 'react'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../controls/ConfirmDialog'

/** Stands above a text that was written some time ago and never saved. */
export function UnsavedDiaryNotice({ onDrop }: { onDrop(): void }) {
  // The question is mounted only while this is true, because `ConfirmDialog` ties itself to the
  // back button by being mounted.
  const [isAsking, setAsking] = useState(false)
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-3 rounded-md bg-accent-well py-0.5 pr-1 pl-4">
      <p role="status" className="py-1.5">
        上次写的还没有保存。
      </p>
      <Button look="text" className="px-3! text-sm" onClick={() => setAsking(true)}>
        放弃
      </Button>
      {isAsking && (
        <ConfirmDialog
          title="放弃这些内容"
          question="放弃后，上次写下但没有保存的内容就找不回来了。"
          onConfirm={onDrop}
          onClose={() => setAsking(false)}
        />
      )}
    </div>
  )
}
