import type { ReactNode } from 'react'

/** What stands before the planner, in Chinese whatever the language. The mark keeps its place from screen to screen. */
export function GateScreen({ children, className = '' }: { children: ReactNode; className?: string }) {
  return (
    <main
      lang="zh-CN"
      className={`px-5 py-[max(5dvh,env(safe-area-inset-top)+1rem)] text-center text-pretty desk:py-[6dvh] ${className}`}
    >
      <div className="mx-auto max-w-sm desk:max-w-md desk:rounded-xl desk:bg-surface desk:px-10 desk:py-8 desk:shadow-card">
        <img src="/icon-192.png" alt="HUSH Duzaruz" width={64} height={64} className="mx-auto" />
        {children}
      </div>
    </main>
  )
}
