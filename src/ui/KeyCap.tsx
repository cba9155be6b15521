/** A key of the keyboard, as hints show it. */
export const KeyCap = ({ children }: { children: string }) => (
  <kbd className="rounded-sm border bg-well px-1.5 py-0.5 font-sans text-sm whitespace-nowrap">{children}</kbd>
)
