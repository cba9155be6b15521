import { renderToStaticMarkup } from 'react-dom/server'
import { expect, it } from 'vitest'
import { AssigneeChips } from './AssigneeChips'

it.each([
  [['ann'], true],
  // As some record from elsewhere has it: every page that lists the task would end with it.
  [null as unknown as string[], false],
])('of %j, Ann is shown: %s', (assignedUserSyncIds, isShown) => {
  const users = [{ id: 'ann', syncId: 'ann', name: 'Ann' }]
  const html = renderToStaticMarkup(<AssigneeChips users={users} assignedUserSyncIds={assignedUserSyncIds} />)
  expect(html.includes('Ann')).toBe(isShown)
})
