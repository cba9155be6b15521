/** The program's name as it is always written. */
export const BrandWordmark = ({ className = '' }: { className?: string }) => (
  <span lang="en" className={`font-wordmark whitespace-nowrap select-none ${className}`}>
    <span className="font-medium text-soft lowercase">Tol</span>
    <span className="font-bold text-accent uppercase italic">vane</span>
  </span>
)
