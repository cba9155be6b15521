/*
 * Keeps the one newer release that the user has not dismissed, in shared state, and gives it out
 * with the command that dismisses it. On mounting and every six hours the effect asks
 * `checkForUpdate`, but only where `isAsked` allows it. A dismissal changes the remembered
 * version, which starts the effect again with that version left out.
 */
import { useEffect } from 'react'
import { pageParameters, useCommands, useSharedState } from '../../core'
import { appVersionName } from '../../lib/appVersion'
import { desktopBridge } from '../../platform/bridges'
import { readText, writeText } from '../../platform/localStore'
import { isTrayWindow } from '../../platform/trayWindow'
import { checkForUpdate, type UpdateInfo } from './checkForUpdate'

const dismissedKey = 'tolvane-update-dismissed'
/**
 * Longer than the hour for which `checkForUpdate` keeps an answer, so a later tick does not get
 * the cached one.
 */
const restMs = 6 * 60 * 60_000

const { VITE_RELEASES_API_URL: api, VITE_RELEASES_WEB_URL: web, VITE_RELEASES_REPOSITORY: repository } = import.meta.env

/** A store's build is brought up to date by the store. */
const isAsked = () =>
  Boolean(api && web && repository) && pageParameters.layout === 'classic' && !isTrayWindow() && !desktopBridge()?.isMAS

type AvailableUpdate = Extract<UpdateInfo, { updateAvailable: true }>

/** Whether there is a newer version than this one, until the user has dismissed it. */
export function useUpdateCheck() {
  const [updateInfo, setUpdateInfo] = useSharedState<AvailableUpdate | null>(null)
  const [updateDismissedVersion, setUpdateDismissedVersion] = useSharedState(() => readText(dismissedKey))

  useEffect(() => {
    if (!isAsked()) return
    let hasEnded = false
    async function check() {
      const found = await checkForUpdate(appVersionName, { api, web, repository }, new Date())
      // A check begun before a dismissal still compares with the former version; without this it
      // could bring the dismissed release back.
      if (hasEnded) return
      setUpdateInfo(found.updateAvailable && found.latestVersion !== updateDismissedVersion ? found : null)
    }
    check()
    const timer = setInterval(check, restMs)
    return () => {
      hasEnded = true
      clearInterval(timer)
    }
  }, [updateDismissedVersion, setUpdateInfo])

  const commands = useCommands({
    dismissUpdate() {
      const version = setUpdateInfo.now()?.latestVersion
      if (!version) return
      setUpdateDismissedVersion(version)
      setUpdateInfo(null)
      writeText(dismissedKey, version)
    },
  })
  return { updateInfo, ...commands }
}
