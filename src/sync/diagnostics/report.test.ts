import { expect, it } from 'vitest'
import { failedDryRun } from '../snapshot/dryRunMerge'
import { idleFlagsOf } from './report'

it('calls a write that has news to bring no idle one, also beside an idle apply', () => {
  const merge = { ...failedDryRun(''), remoteChanged: true, localChanged: true, wouldWrite: true }
  expect(idleFlagsOf({ ...merge, flagWithoutDiff: true, applyFlagWithoutDiff: true })).toBe('apply')
  expect(idleFlagsOf(merge)).toBeNull()
})
