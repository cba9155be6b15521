/** A thin circle with its first quarter drawn strong, and a hand that ends in a dot. */
export const DialGlyph = () => (
  <svg
    viewBox="0 0 24 24"
    width={20}
    height={20}
    fill="none"
    stroke="currentColor"
    strokeLinecap="round"
    className="shrink-0"
    aria-hidden
  >
    <circle cx={12} cy={12} r={9} strokeWidth={1.25} />
    <path d="M12 3a9 9 0 0 1 9 9" strokeWidth={3} />
    <path d="M12 12l-3.5 3.5" strokeWidth={1.5} />
    <circle cx={8.5} cy={15.5} r={1.25} fill="currentColor" stroke="none" />
  </svg>
)
