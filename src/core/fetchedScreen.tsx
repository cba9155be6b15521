import { type ComponentType, useEffect, useState } from 'react'

/**
 * A component that the page fetches when it is first shown, or earlier by `fetch`. Unlike with React's `lazy`, one that
 * has arrived is drawn at once: that holds every first showing back for 300 ms, and keys typed meanwhile go astray.
 */
export function fetchedScreen<Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) {
  let arrived: ComponentType<Props> | undefined

  async function fetch() {
    arrived = (await load())[name]
  }

  function Later(props: Props) {
    const [outcome, setOutcome] = useState<{ error?: unknown }>()
    const Component = arrived
    useEffect(() => {
      if (Component) return
      fetch().then(
        () => setOutcome({}),
        error => setOutcome({ error }),
      )
    }, [Component])
    if (outcome?.error) throw outcome.error
    return Component ? <Component {...props} /> : null
  }

  return Object.assign(Later, { fetch })
}

/** A screen that can't be fetched ahead says so where it is shown. */
export const fetchAhead = (components: { fetch(): Promise<void> }[]) =>
  Promise.allSettled(components.map(component => component.fetch()))
