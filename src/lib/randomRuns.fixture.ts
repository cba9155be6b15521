/** How many random histories a simulation lives through: always the same ones, or as many others as HISTORIES says. */
export function randomRuns(usual: number): { numRuns: number; seed?: number } {
  const asked = Number(process.env.HISTORIES)
  return asked ? { numRuns: asked } : { numRuns: usual, seed: 1 }
}
