interface Run {
  last: number
  before?: Run
}

/** As many of the numbers as stand in rising order already, with or without others between them. */
export function longestRun(numbers: number[]): Set<number> {
  // For each length, the run that ends lowest.
  const runs: Run[] = []
  for (const last of numbers) {
    const length = runs.findLastIndex(run => run.last < last) + 1
    runs[length] = { last, before: runs[length - 1] }
  }
  const members = new Set<number>()
  for (let run = runs.at(-1); run; run = run.before) members.add(run.last)
  return members
}
