import { useAppContext } from '../../core'
import { useInTurn } from './useInTurn'

const atOnce = 3

/** The dates of the week. Its heads and columns all take them from here, so that each day stands under its own name. */
export const useShownWeek = (): Date[] => useInTurn(useAppContext().weekViewDates, atOnce)[0]
