import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { IconButton } from './IconButton'

const copiedMs = 2000

/** Copies a text that stands beside it, and shows a tick for a moment. */
export function CopyButton({ label, text }: { label: string; text: string }) {
  const [isCopied, setCopied] = useState(false)
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(() => setCopied(false), copiedMs)
    return () => clearTimeout(timer)
  }, [isCopied])

  async function copy() {
    try {
      await navigator.clipboard.writeText(text)
      setCopied(true)
    } catch {
      // The browser doesn't let the page copy. The text can still be selected.
    }
  }
  return (
    <IconButton label={label} onClick={copy}>
      {isCopied ? <Check size={18} className="text-green" /> : <Copy size={18} />}
    </IconButton>
  )
}
