/*
 * Works out a year of tasks, habits, notes and focus time from the position of each day in one
 * list, so each run gives the same store. Remainders of that position decide what a day holds,
 * which spreads gaps and rare cases over the year. The first export turns the records into JSON
 * texts by storage key. The second starts from the first and replaces some keys with texts of
 * great length, to try the layout.
 */
import { addDays, weekdayOfDate } from '../src/lib/civilDate'
import { guest } from './fixture'

// A planner as it looks after a year, for the day at which the tests begin. Nothing in it is left to chance.

const today = '2026-03-11'
/**
 * Newest first: index 0 is a week ahead, 2026-03-18, index 7 is today, and index 364 is
 * 2025-03-19. The remainders below count from here, so a shift moves every gap and special case.
 */
const days = Array.from({ length: 365 }, (_, index) => addDays(today, 7 - index))
/**
 * The time is marked as UTC, whatever zone the browser runs in.
 */
const at = (date: string, time = '08:00') => `${date}T${time}:00.000Z`

/** Every so many days, the next of the texts. */
const turn = <T>(list: readonly T[], index: number): T => list[index % list.length] as T

const titles = [
  '把论文的第二章写完',
  '和小周吃午饭',
  '交房租',
  '读《百年孤独》30 页',
  '整理上周的照片 📷',
  '给妈妈打电话',
  '去游泳',
  '准备周五的分享',
  '买菜：番茄、鸡蛋、豆腐',
] as const

/**
 * All day and open unless the fields say otherwise, as they are spread last.
 */
const task = (id: string, title: string, fields: object) => ({
  id,
  title,
  notes: '',
  subtasks: [],
  duration: 30,
  isAllDay: true,
  startTime: '00:00',
  color: 'bg-green-500',
  completed: false,
  priority: 0,
  createdAt: at('2025-04-01'),
  lastModified: at('2025-04-01'),
  ...fields,
})

/**
 * Today gets five tasks, two of them done, and other days one to three. Past days are all done,
 * except where the index leaves 20 when divided by 83, such as index 20, 2026-02-26, whose tasks
 * stay open. Projects go only to tasks after the first, on odd indexes in March 2026. Today, at
 * index 7, place 1 gives 1 + 3 = 4, and so p2. A place of 3 exists today alone.
 */
const tasks = days.flatMap((date, index) =>
  Array.from({ length: date === today ? 5 : 1 + (index % 3) }, (_, place) =>
    task(`t${index}-${place}`, turn(titles, index * 2 + place), {
      date,
      completed: date < today ? index % 83 !== 20 : date === today && place < 2,
      ...(place === 2 && { priority: 3, isAllDay: false, startTime: '14:30' }),
      ...(place > 0 &&
        date.startsWith('2026-03') &&
        index % 2 === 1 && { projectId: turn(['p1', 'p2', 'p3'], place + Math.floor(index / 2)) }),
      ...(place === 3 && { priority: 2 }),
    }),
  ),
)

/**
 * The inbox: a null date marks a task that no day holds. The deadline falls on 2026-03-20.
 */
const unscheduledTasks = [
  task('i1', '想学一点水彩', { date: null }),
  task('i2', '换护照', { date: null, priority: 3, deadline: addDays(today, 9) }),
  task('i3', '问问物业停车位的事', { date: null, priority: 1 }),
  task('i4', '把旧手机里的照片导出来', { date: null, completed: true }),
]

const habits = [
  { id: 'h1', name: '阅读 15 分钟', icon: 'BookOpen', target: 1, scheduledDays: [1, 2, 3, 4, 5] },
  { id: 'h2', name: '喝水', icon: 'Droplets', target: 6, scheduledDays: [0, 1, 2, 3, 4, 5, 6] },
  { id: 'h3', name: '十一点前睡觉', icon: 'Moon', target: 1, scheduledDays: [0, 1, 2, 3, 4, 5, 6] },
].map(habit => ({
  ...habit,
  type: 'doMore',
  unit: '次',
  color: 'green',
  createdAt: at('2025-04-01'),
  archived: false,
}))

/**
 * After the filter, index 0 is today, which is only begun: 2 of 6 for h2 and nothing for the
 * others. Before that, h1 misses each sixth day and h3 each 29th, so 2026-03-05 has 0, 6 and 1.
 * The scheduled days of a habit play no part here.
 */
const habitLogs = Object.fromEntries(
  days
    .filter(date => date <= today)
    .map((date, index) => [date, { h1: index && index % 6 ? 1 : 0, h2: index ? 6 : 2, h3: index % 29 ? 1 : 0 }]),
)

/**
 * The third text holds a blank line, so that a note with two paragraphs is among them.
 */
const thoughts = [
  '早上的光落在书桌上，什么都还没开始，已经觉得很好。',
  '今天把拖了两周的邮件回了。原来只要十分钟。',
  '和老朋友走了很长的路，说了很多没用的话。\n\n回来的时候，桂花开了。',
  '雨下了一整天。把窗台上的薄荷剪了，泡了一壶茶。',
  '有点累，但是没有白过。',
] as const

/**
 * Belongs to the pinned note of 2026-03-03, the third in the list below, and was written the day
 * after.
 */
const comments = { c1: { id: 'c1', text: '下次带上相机。', createdAt: at('2026-03-04') } }

/**
 * The index is still that of the full list, so the notes fall on 7, 11, 15 and so on: today,
 * 2026-03-07, 2026-03-03. Texts and journal details then count by the position in this shorter
 * list.
 */
const noteDays = days.filter((date, index) => date <= today && index % 4 === 3)

const plan = (id: string, title: string, targetDate: string, fields: object = {}) => ({
  id,
  title,
  targetDate,
  description: '',
  status: 'active',
  createdAt: at('2026-01-02'),
  updatedAt: at('2026-01-02'),
  ...fields,
})

const goals = [
  plan('g1', '把论文写完', '2026-06-30', { description: '每天写一点，不求一次写好。' }),
  plan('g2', '身体轻一点', '2026-12-31'),
  plan('g3', '存下一笔旅行的钱', '2026-12-31', { description: '秋天去一次敦煌。' }),
  plan('g4', '学会做十道菜', '2026-12-31', { status: 'completed' }),
]
/**
 * The tasks above refer to p1, p2 and p3, so these ids must stay. The last two have no goal.
 */
const projects = [
  plan('p1', '第二章初稿', '2026-03-31', { goalId: 'g1', description: '三月底给导师看。' }),
  plan('p2', '每周游泳两次', '2026-03-31', { goalId: 'g2' }),
  plan('p3', '读完一本小说', '2026-03-31'),
  plan('p4', '整理书房', '2026-03-15', { status: 'completed' }),
]
/**
 * Goals and projects share one map of these, keyed by id, so their ids must not overlap.
 */
const meta = (category: string, started = true) => ({ category, priority: 2, started, updatedAt: at('2026-01-02') })

/** The local store after a year. */
export const yearOfUse: Record<string, string> = {
  ...guest,
  ...Object.fromEntries(
    Object.entries({
      'hush-profile': {
        ...JSON.parse(guest['hush-profile'] ?? '{}'),
        nickname: '小满',
        handle: 'xiaoman',
        interests: ['study', 'health'],
        quote: '慢慢来，比较快。',
        updatedAt: at('2025-04-01'),
      },
      'dar-adarave-tasks': tasks,
      'dar-adarave-unscheduled': unscheduledTasks,
      'dar-adarave-habits': habits,
      'dar-adarave-habits-enabled': true,
      'dar-adarave-habit-logs': habitLogs,
      'dar-adarave-goals': goals,
      'dar-adarave-projects': projects,
      'dar-adarave-daily-notes': Object.fromEntries(
        noteDays.map((date, index) => [date, { text: turn(thoughts, index), lastModified: at(date, '13:20') }]),
      ),
      'hush-journal-meta': Object.fromEntries(
        noteDays.map((date, index) => [
          date,
          {
            createdAt: at(date, '13:20'),
            updatedAt: at(date, '13:20'),
            pinned: index === 2,
            liked: index % 5 === 0,
            ...(index === 2 && { comments }),
            ...(index % 3 !== 1 && { city: turn(['广州', '杭州'], index), weather: '多云 · 18°C' }),
          },
        ]),
      ),
      'dar-adarave-focus-log': Object.fromEntries(
        days
          .filter((date, index) => date <= today && index % 3 === 0 && weekdayOfDate(date) !== 0)
          .map(date => [date, { totalMinutes: 50, sessions: 2 }]),
      ),
      'hush-plan-meta': {
        g1: meta('study'),
        g2: meta('health'),
        g3: meta('finance', false),
        g4: meta('family'),
        p1: meta('study'),
        p2: meta('health'),
        p3: meta('study', false),
        p4: meta('family'),
      },
    }).map(([key, value]) => [key, JSON.stringify(value)]),
  ),
}

/** Every text as long as it may get, and an address that no line can hold. */
const long = (length: number) => '把春天里想做的事一件一件写下来，'.repeat(20).slice(0, length)
/**
 * The 195 letters at the end have no space or hyphen at which a line could break.
 */
const address = `https://example.org/${'AVeryLongPath'.repeat(15)}`

/**
 * Each key given here replaces the whole value of the year, so only three tasks are left, while
 * logs and inbox stay. Goals, projects and habits are copied with their ids, so the links to p1
 * and the habit logs still hold. The profile is parsed first because the year already stores it as
 * text.
 */
export const longTexts: Record<string, string> = {
  ...yearOfUse,
  ...Object.fromEntries(
    Object.entries({
      'hush-profile': {
        ...JSON.parse(yearOfUse['hush-profile'] ?? '{}'),
        nickname: long(24),
        handle: 'a'.repeat(24),
        quote: long(120),
      },
      'dar-adarave-tasks': [
        task('long', long(240), { date: today, priority: 3, projectId: 'p1' }),
        task('address', address, { date: today, projectId: 'p1', completed: true }),
        task('late', long(240), { date: addDays(today, -3) }),
      ],
      'dar-adarave-recycle-bin': [
        { ...task('gone', long(240), {}), _deletedFrom: 'inbox', deletedAt: at(today) },
        { ...task('lost', address, {}), _deletedFrom: 'inbox', deletedAt: at(today) },
      ],
      'dar-adarave-habits': habits.map(habit => ({ ...habit, name: long(60) })),
      'dar-adarave-goals': goals.map(goal => ({ ...goal, title: long(120), description: long(300) })),
      'dar-adarave-projects': projects.map(project => ({ ...project, title: long(120), description: address })),
      'dar-adarave-daily-notes': { [today]: { text: `${long(600)}\n${address}`, lastModified: at(today) } },
      'hush-journal-meta': { [today]: { createdAt: at(today), pinned: true, city: long(50), weather: long(40) } },
    }).map(([key, value]) => [key, JSON.stringify(value)]),
  ),
}
