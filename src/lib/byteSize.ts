const megabyte = 1024 * 1024

export const formatByteSize = (bytes: number) =>
  bytes > megabyte ? `${(bytes / megabyte).toFixed(1)} MB` : `${Math.round(bytes / 1024)} KB`

/** For reports, in which the smallest sizes tell something, too. */
export function formatByteCount(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  return bytes < megabyte ? `${(bytes / 1024).toFixed(1)} KB` : `${(bytes / megabyte).toFixed(1)} MB`
}
