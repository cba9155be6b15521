/** Records and their lists are copied on every change: what is derived from one alone holds as long as it lives. */
export function oncePerRecord<R extends object, Derived extends object | string | boolean>(
  derive: (record: R) => Derived,
) {
  const known = new WeakMap<R, Derived>()
  return (record: R): Derived => {
    let derived = known.get(record)
    if (derived === undefined) {
      derived = derive(record)
      known.set(record, derived)
    }
    return derived
  }
}
