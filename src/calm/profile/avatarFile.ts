const types = ['image/jpeg', 'image/png', 'image/webp']
const maxBytes = 5 * 1024 * 1024
const side = 256
const quality = 0.82

/** The middle of a picture as a small square, to be kept in the profile. Fails with a message for the user. */
export async function readAvatarFile(file: File): Promise<string> {
  if (!types.includes(file.type) || file.size > maxBytes) {
    throw new Error('请选择 5 MB 以内的 JPG、PNG 或 WebP 图片。')
  }
  const address = URL.createObjectURL(file)
  try {
    const picture = new Image()
    picture.src = address
    await picture.decode()
    return drawSquare(picture)
  } catch {
    throw new Error('这张图片无法读取，请换一张。')
  } finally {
    URL.revokeObjectURL(address)
  }
}

function drawSquare(picture: HTMLImageElement): string {
  const { naturalWidth: width, naturalHeight: height } = picture
  const canvas = document.createElement('canvas')
  canvas.width = side
  canvas.height = side
  const pen = canvas.getContext('2d')
  const shorter = Math.min(width, height)
  if (!pen || !shorter) throw new Error('nothing to draw')
  // Where the picture is transparent, a JPEG would turn black.
  pen.fillStyle = '#ffffff'
  pen.fillRect(0, 0, side, side)
  pen.drawImage(picture, (width - shorter) / 2, (height - shorter) / 2, shorter, shorter, 0, 0, side, side)
  return canvas.toDataURL('image/jpeg', quality)
}
