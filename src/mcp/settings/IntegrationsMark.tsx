import { useMcpStatus } from '../status/useMcpStatus'

/** A green dot while other programs may ask the planner. */
export function IntegrationsMark() {
  const { snapshot, enabled } = useMcpStatus()
  const isOn = enabled || snapshot?.config.streamDeck?.enabled
  return isOn && <span className="size-2.5 shrink-0 rounded-full bg-green" />
}
