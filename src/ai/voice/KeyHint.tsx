import { KeyCap } from '../../ui/KeyCap'

/** The key that does the same as the button it stands on, where there is likely to be one. */
export const KeyHint = ({ children }: { children: string }) => (
  <span aria-hidden className="text-ink pointer-coarse:hidden">
    <KeyCap>{children}</KeyCap>
  </span>
)
