/** Changes the record with that id. Without one the same list comes back, so that nothing counts as changed. */
export function changeRecord<T extends { id: string }>(list: T[], id: string, change: (record: T) => T): T[] {
  const index = list.findIndex(record => record.id === id)
  const record = list[index]
  return record ? list.with(index, change(record)) : list
}
