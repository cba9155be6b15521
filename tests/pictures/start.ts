import { expect, openWith } from '../fixture'
import type { Scene } from '../takePictures'

export const scenes: Scene[] = [
  {
    name: 'first visit',
    async open(page) {
      await openWith(page, { 'hush-planner-local-guest': 'false' })
      await expect(page.getByRole('button', { name: '先本机体验' })).toBeVisible()
    },
  },
]
