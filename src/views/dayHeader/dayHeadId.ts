export const dayHeadId = (date: string) => `head-of-${date}`

/** For what a day holds, by hours or without: screen readers name it by the head of the day. */
export const underDayHead = (date: string) => ({ role: 'group', 'aria-labelledby': dayHeadId(date) })
