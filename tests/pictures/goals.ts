/*
 * Fills the storage with a plan, opens the Goals & Projects space and walks through some steps
 * before the picture is taken. The factory space builds each scene from a name, a stored plan and
 * its steps, which start once the tab list is visible. The plans are an empty one, a year of
 * goals, and a copy of that year with stretched texts, so the same steps can be pictured with
 * different amounts of content.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith, phone } from '../fixture'
import { press } from '../gestures'
import type { Scene } from '../takePictures'
import { yearOfGoals } from '../yearOfGoals'

/**
 * The first two screens keep the other settings of phone and replace just its viewport; the last
 * one sets nothing but a size.
 */
export const screens = [
  { ...phone, viewport: { width: 768, height: 1024 } },
  { ...phone, viewport: { width: 1000, height: 750 } },
  { viewport: { width: 1440, height: 900 } },
]

const long = 'Write to the housing association about the heating, the bicycle shed and the broken light on the stairs'
/**
 * The four matching keys must hold JSON arrays; other values pass through untouched. A record
 * without a title keeps none, since undefined is dropped by JSON.stringify, and the same goes for
 * name. The description is set on each record, whether it had one or not.
 */
const withLongTexts = Object.fromEntries(
  Object.entries(yearOfGoals).map(([key, text]) => [
    key,
    /^dar-adarave-(goals|projects|unscheduled|areas)$/.test(key)
      ? JSON.stringify(
          JSON.parse(text).map((record: { title?: string; name?: string }) => ({
            ...record,
            title: record.title && `${record.title}. ${long}`,
            name: record.name && `${record.name}. ${long}`,
            description: `${long}. `.repeat(3),
          })),
        )
      : text,
  ]),
)
const empty = { ...longDone, 'dar-adarave-goals-projects-enabled': 'true' }

/**
 * The result is unknown so that clicks, presses and assertions all fit without a wrapper.
 */
type Step = (page: Page) => Promise<unknown>

const space = (name: string, stored: Record<string, string>, ...steps: Step[]): Scene => ({
  name,
  async open(page) {
    await openWith(page, stored, '/?layout=classic')
    await page.getByRole('button', { name: /^Goals & Projects/ }).click()
    await expect(page.getByRole('tablist', { name: 'Goals & Projects' })).toBeVisible()
    // Steps run strictly one after another, because a later one may need what an earlier one
    // opened: the goal in the roadmap can be clicked only after openRoadmap.
    for (const step of steps) await step(page)
  },
})

const openProjects: Step = page => page.getByRole('tab', { name: 'Projects' }).click()
const openRoadmap: Step = page => press(page, 'Roadmap')

export const scenes: Scene[] = [
  space('empty', empty),
  space('empty projects', empty, openProjects),
  space('empty roadmap', empty, openRoadmap),
  space('goal', yearOfGoals),
  space('marathon', yearOfGoals, page => page.getByRole('button', { name: /^Run a marathon/ }).click()),
  space('goal without projects', yearOfGoals, page => page.getByRole('button', { name: /^Learn Italian/ }).click()),
  space('completed goal', yearOfGoals, page => page.getByRole('button', { name: /^Green balcony/ }).click()),
  space('projects', yearOfGoals, openProjects),
  space('roadmap', yearOfGoals, openRoadmap),
  space('roadmap with a goal', yearOfGoals, openRoadmap, page =>
    page
      .getByRole('region', { name: 'Roadmap' })
      .getByRole('button', { name: /^Run a marathon/ })
      .click(),
  ),
  space('archive', yearOfGoals, page => press(page, /^Archived/)),
  space('long texts', withLongTexts),
  space('long projects', withLongTexts, openProjects),
  space('long roadmap', withLongTexts, openRoadmap),
  space('new goal', yearOfGoals, page => press(page, 'Add Goal')),
  space('edit goal', yearOfGoals, page => press(page, 'Edit Goal')),
  space('edit project', yearOfGoals, openProjects, page => press(page, 'Edit')),
  space('areas', yearOfGoals, page => press(page, 'Manage Areas')),
  space('from the inbox', yearOfGoals, openProjects, page => press(page, 'Add from Inbox')),
  space('move', yearOfGoals, openProjects, page => press(page, /^Drop on a goal/)),
  space(
    'notes',
    yearOfGoals,
    page => page.getByRole('button', { name: /^Run a marathon/ }).click(),
    page =>
      page
        .locator('article')
        .getByRole('button', { name: /^Notes/ })
        .first()
        .click(),
  ),
]
