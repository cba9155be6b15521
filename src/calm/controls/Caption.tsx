/** The small English lines above the Chinese headings. */
export const Caption = ({ children }: { children: string }) => (
  <p lang="en" className="text-xs tracking-widest text-soft">
    {children}
  </p>
)
