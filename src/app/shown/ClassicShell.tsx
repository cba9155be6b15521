/*
 * On each render isMobile picks the phone or the desktop shell of the classic layout. The phone
 * shell is handed its settings and goals screens as elements, and both come from dynamic imports.
 */
import { ClassicDesktopShell } from '../../classic/desktop/ClassicDesktopShell'
import { PhoneClassicShell } from '../../classic/phone/PhoneClassicShell'
import { useAppContext } from '../../core/contexts'
import { fetchedScreen } from '../../core/fetchedScreen'

const SettingsTab = fetchedScreen(() => import('./SettingsTab'), 'SettingsTab')
const PhoneGoalsSpace = fetchedScreen(() => import('../../goalsSpace/phone/PhoneGoalsSpace'), 'PhoneGoalsSpace')

/** It changes its form with the width. */
export const ClassicShell = () =>
  useAppContext().isMobile ? (
    <PhoneClassicShell settings={<SettingsTab />} goals={<PhoneGoalsSpace />} />
  ) : (
    <ClassicDesktopShell />
  )
