import { askPhone, phoneBridge } from './bridges'

const addressLifeMs = 1000

/** Gives the user the object as a file: through the phone shell, else as a download. Fails with a message for them. */
export function saveJsonFile(name: string, content: object): void {
  const text = JSON.stringify(content, null, 2)
  if (phoneBridge()?.shareFile) {
    const answer = askPhone('shareFile', name, text) as { success?: boolean; error?: string } | null
    if (!answer?.success) throw new Error(answer?.error || '无法导出文件，请重试。')
    return
  }
  const address = URL.createObjectURL(new Blob([text], { type: 'application/json' }))
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), addressLifeMs)
}
