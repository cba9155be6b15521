const megabyte = 1024 * 1024

export const formatByteSize = (bytes: number) =>
  bytes > megabyte ? `${(bytes / megabyte).toFixed(1)} MB` : `${Math.round(bytes / 1024)} KB`
