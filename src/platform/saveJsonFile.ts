import { askPhone, phoneBridge } from './bridges'

const addressLifeMs = 1000

/** What a phone's shell has answered in place of taking the file. */
export class FileRefusal extends Error {
  constructor(readonly answer: { success?: boolean; error?: string } | null) {
    super(answer?.error || '无法导出文件，请重试。')
  }
}

/** Gives the user the text as a file: through the phone shell, else as a download. Fails with a message for them. */
export function saveTextFile(name: string, text: string): void {
  if (phoneBridge()?.shareFile) {
    const answer = askPhone('shareFile', name, text) as FileRefusal['answer']
    if (!answer?.success) throw new FileRefusal(answer)
    return
  }
  const address = URL.createObjectURL(new Blob([text], { type: 'application/json' }))
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), addressLifeMs)
}

export const saveJsonFile = (name: string, content: object) => saveTextFile(name, JSON.stringify(content, null, 2))
