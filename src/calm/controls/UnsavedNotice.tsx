/*
 * Shows the notice about left-over text and puts a confirmation between its button and `onDrop`.
 * The button only opens the dialog; the text is given up when `onConfirm` calls `onDrop`, and
 * closing the dialog changes nothing else.
 */
import { useState } from 'react'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { ConfirmDialog } from './ConfirmDialog'

/** Stands above what was typed some time ago and never saved. */
export function UnsavedNotice({ onDrop }: { onDrop(): void }) {
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <LeftOverNotice texts={{ notice: '上次写的还没有保存。', drop: '放弃' }} onDrop={() => setAsking(true)} />
      {isAsking && (
        <ConfirmDialog
          title="放弃这些内容"
          question="放弃后，上次写下但没有保存的内容就找不回来了。"
          onConfirm={onDrop}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}
