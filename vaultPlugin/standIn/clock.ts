// Time that passes faster for the plugin, so that tests needn't wait for people to stop typing.

const start = Date.now()

export type Clock = ReturnType<typeof createClock>

/** `ahead`: by how much the device's clock is wrong. */
export function createClock({ speed = 1, ahead = 0 } = {}) {
  /** The device's time of a real moment. */
  const at = (moment: number) => Math.round(start + (moment - start) * speed + ahead)
  const now = () => at(Date.now())
  const DeviceDate = new Proxy(Date, {
    construct: (_, values) => Reflect.construct(Date, values.length > 0 ? values : [now()]),
    get: (date, name) => (name === 'now' ? now : Reflect.get(date, name)),
  })
  return {
    at,
    now,
    /** What the plugin finds in place of the platform's own. */
    globals: {
      Date: DeviceDate,
      setTimeout: (action: () => void, ms = 0) => setTimeout(action, ms / speed),
      setInterval: (action: () => void, ms = 0) => setInterval(action, ms / speed),
    },
  }
}
