// Folders of this computer that the user gives the page to write into. The compiler doesn't know these operations yet.

export type Folder = FileSystemDirectoryHandle

interface AskingFolder {
  queryPermission(access: { mode: 'readwrite' }): Promise<PermissionState>
  requestPermission(access: { mode: 'readwrite' }): Promise<PermissionState>
}

const picker = () =>
  (window as { showDirectoryPicker?: (options: { mode: 'readwrite' }) => Promise<Folder> }).showDirectoryPicker

export const canPickFolder = () => picker() !== undefined

/** Only right after a press. Fails with an "AbortError" when the user closes the picker. */
export const pickFolder = async (): Promise<Folder> => {
  const folder = await picker()?.call(window, { mode: 'readwrite' })
  if (!folder) throw new Error('This browser opens no folders.')
  return folder
}

export const queryFolderPermission = (folder: Folder) =>
  (folder as unknown as AskingFolder).queryPermission({ mode: 'readwrite' })

/** Only right after a press: the browser may ask the user. */
export const requestFolderPermission = (folder: Folder) =>
  (folder as unknown as AskingFolder).requestPermission({ mode: 'readwrite' })
