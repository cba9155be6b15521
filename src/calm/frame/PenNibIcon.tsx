interface PenNibIconProps {
  size?: number
}

/** The mark of the day that is being written: a pen nib over a short line. */
export const PenNibIcon = ({ size = 20 }: PenNibIconProps) => (
  <svg
    aria-hidden="true"
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    stroke="currentColor"
    strokeWidth={1.7}
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    <path d="M9 2.5h6l2.6 7.2c-1 3.3-2.9 6-5.6 8.3-2.7-2.3-4.6-5-5.6-8.3z" />
    <path d="M12 18v-5.6" />
    <circle cx="12" cy="10.8" r="1.6" />
    <path d="M8 21.5h8" />
  </svg>
)
