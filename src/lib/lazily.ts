/** Makes a value when it is first asked for, and only once. */
export const lazily = <Value extends object>(make: () => Value) => {
  let made: Value | undefined
  return () => {
    made ??= make()
    return made
  }
}
