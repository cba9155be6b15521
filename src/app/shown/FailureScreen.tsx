/*
 * Takes the place of the app after an error and offers a reload and, outside the tray window, ways
 * to keep or bring back the stored data. Both of these report a failure in one shared message
 * line. Going back runs in a fixed order: fetch the restoring code, check that the kept copy is
 * still the one on offer, save the present data as a file, and only then hand the restore to
 * reloadLocal.
 */
import { useState } from 'react'
import { readBeforeImport, readBeforeImportNote, saveStoredDataAsFile, useAccount } from '../../accounts'
import { fetchTakeBackImport } from '../../backup'
import { isTrayWindow } from '../../platform/trayWindow'
import { Button } from '../../ui/Button'

/** Its texts are English in every language: the translation may be what failed. */
export function FailureScreen({ onRetry }: { onRetry(): void }) {
  return (
    <main lang="en" className="grid min-h-dvh place-content-center justify-items-center gap-3 p-6 text-center">
      <p aria-hidden="true" className="text-4xl text-soft">
        :(
      </p>
      <h1 className="text-xl font-semibold">Something went wrong</h1>
      <p className="max-w-sm text-balance text-soft">
        The app ran into an unexpected error. Your data is safe in local storage.
      </p>
      <Button look="primary" className="mt-3" onClick={() => location.reload()}>
        Reload app
      </Button>
      {!isTrayWindow() && <WaysOut onRetry={onRetry} />}
    </main>
  )
}

/** For an error that comes back at every start. */
function WaysOut({ onRetry }: { onRetry(): void }) {
  const { reloadLocal } = useAccount()
  // Read once, at the first render, so the button and its date keep describing the same copy.
  // goBack compares a fresh note with this one.
  const [copy] = useState(() => readBeforeImport() && readBeforeImportNote())
  const [message, setMessage] = useState('')

  // The result tells goBack whether it may go on: after false it stops before anything is
  // replaced.
  function saveFile(): boolean {
    try {
      saveStoredDataAsFile(new Date())
      return true
    } catch (error) {
      console.error('Error saving a file:', error)
      setMessage('The file could not be saved, and nothing was changed.')
      return false
    }
  }

  async function goBack() {
    const failureText = 'The earlier data could not be restored.'
    try {
      // Fetched before anything is saved or replaced, so a failed import ends in the catch with
      // the stored data as it was.
      const takeBackImport = await fetchTakeBackImport()
      // A second press may have waited for the same file.
      if (readBeforeImportNote()?.hasImport !== copy?.hasImport || !saveFile()) return
      reloadLocal(
        () => takeBackImport(new Date()),
        () => failureText,
      )
      // Not reached when the check above returns early, so the message of a failed save stays on
      // the screen.
      onRetry()
    } catch (error) {
      console.error('Error going back to before an import:', error)
      setMessage(failureText)
    }
  }

  return (
    <>
      <Button onClick={saveFile}>Save my data as a file</Button>
      {copy && !copy.isFileOnly && (
        <>
          <Button onClick={goBack}>
            {copy.hasImport ? 'Bring back what was taken back' : 'Go back to before the last import'}
          </Button>
          <p className="max-w-sm text-balance text-sm text-soft">
            This brings back your data as of{' '}
            {copy.madeAt.toLocaleString('en', { dateStyle: 'long', timeStyle: 'short' })}. What you have now is saved as
            a file first.
          </p>
        </>
      )}
      <p role="alert" className="max-w-sm font-medium empty:hidden">
        {message}
      </p>
    </>
  )
}
