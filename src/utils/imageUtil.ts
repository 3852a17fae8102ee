/** A file with the kind and the bytes that the data URL holds; nothing for an empty one. */
export function dataUrlToFile(dataUrl: string, name: string) {
  if (!dataUrl) return undefined
  const [header, base64] = dataUrl.split(',')
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
  return new File([bytes], name, { type: /:(.*?);/.exec(header)?.[1] })
}

export function fileToDataUrl(file: Blob) {
  return new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

function loadImage(address: string) {
  return new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('图片无法打开'))
    image.src = address
  })
}

/** A picture's pixels as PNG, turned clockwise by so many quarters. */
function drawnAsPng(image: HTMLImageElement, quarters = 0) {
  const { naturalWidth: width, naturalHeight: height } = image
  const canvas = document.createElement('canvas')
  const upright = quarters % 2 === 0
  canvas.width = upright ? width : height
  canvas.height = upright ? height : width
  const context = canvas.getContext('2d')
  if (!context) throw new Error('图片无法处理')
  context.translate(canvas.width / 2, canvas.height / 2)
  context.rotate((quarters * Math.PI) / 2)
  context.drawImage(image, -width / 2, -height / 2)
  return canvas.toDataURL('image/png')
}

export const imageUrlToDataUrl = async (address: string) => drawnAsPng(await loadImage(address))

/** Makes a picture small enough to be sent from a phone. */
export async function compressImage(file: Blob, quality?: number, maxWidth?: number, mimeType = 'auto') {
  const { default: Compressor } = await import('compressorjs')
  const compressed = await new Promise<Blob>((success, error) => {
    new Compressor(file, { quality: quality || 0.5, maxWidth: maxWidth || 1000, convertSize: 1_000_000, mimeType, success, error })
  })
  return fileToDataUrl(compressed)
}

/** Turns clockwise; gives a PNG. */
export function rotateImage(dataUrl: string, degrees: number) {
  if (degrees % 90 !== 0) throw new Error('旋转角度必须是90的倍数!')
  const quarters = (((degrees / 90) % 4) + 4) % 4
  return loadImage(dataUrl).then((image) => drawnAsPng(image, quarters))
}
