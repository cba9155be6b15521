import { useAppContext, useFeatureContext } from '../../core'
import { useStoredState } from '../useStoredState'
import { useFocusLayers } from './useFocusLayers'

/**
 * Stands apart from the layout: beneath the day dial that rests, and with the log as it was then it would write over what
 * has been counted elsewhere since.
 */
export function FocusLayers() {
  const { dataLoaded } = useAppContext()
  const { focusLog, setFocusLog } = useFeatureContext()
  const [focusRecords] = useStoredState('hush-focus-records', {})
  useFocusLayers({ dataLoaded, focusLog, setFocusLog, focusRecords })
  return null
}
