import { useAppContext } from '../../core'

/** Whether fingers move the cards: on tablets, and in the phone's layout. */
export function useFingers(): boolean {
  const { isTablet, isMobile } = useAppContext()
  return isTablet || isMobile
}
