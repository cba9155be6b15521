/**
 * What was changed in a form since it opened. Only that is to be written: what another window has changed meanwhile stays.
 */
export const changedFields = <T extends object>(opened: T, typed: T): Partial<T> =>
  Object.fromEntries(Object.entries(typed).filter(([name, value]) => value !== opened[name as keyof T])) as Partial<T>

/** What those fields are in the record before it takes the changes. */
export const earlierFields = <T extends object>(record: T, changes: Partial<T>): Partial<T> =>
  Object.fromEntries(Object.keys(changes).map(name => [name, record[name as keyof T]])) as Partial<T>
