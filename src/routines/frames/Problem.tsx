import { useEffect, useRef } from 'react'

/** Why nothing was saved. Each attempt makes a new one; "" for none. */
export interface SaveProblem {
  text: string
}

/** Comes into sight, wherever the button is that was pressed. */
export function Problem({ problem }: { problem: SaveProblem }) {
  const box = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    if (problem.text) box.current?.scrollIntoView({ block: 'center' })
  }, [problem])
  return (
    problem.text && (
      <p ref={box} role="alert" className="rounded-md bg-red/10 px-3 py-2 text-red wrap-anywhere">
        {problem.text}
      </p>
    )
  )
}
