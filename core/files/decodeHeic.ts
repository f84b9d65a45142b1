/** The part of `libheif-js` that we use. The package has no types for it. */
export type Libheif = {
  HeifDecoder: new () => { decode(file: Uint8Array): HeicPicture[] }
}

type HeicPicture = {
  is_primary(): boolean
  get_width(): number
  get_height(): number
  display(target: Pixels, onDrawn: (drawn: Pixels | null) => void): void
}

/** `data` has four bytes for each pixel: red, green, blue and opacity. */
type Pixels = { data: Uint8ClampedArray<ArrayBuffer>; width: number; height: number }

/** Decodes a HEIC photo, as taken by iPhones, and rotates it upright. */
export function decodeHeic({ HeifDecoder }: Libheif, file: Uint8Array): Promise<Pixels> {
  const pictures = new HeifDecoder().decode(file)
  const picture = pictures.find((one) => one.is_primary()) ?? pictures[0]
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error('This photo can’t be decoded.'))
    if (!picture) return fail()
    const [width, height] = [picture.get_width(), picture.get_height()]
    const data = new Uint8ClampedArray(width * height * 4)
    picture.display({ data, width, height }, (drawn) => (drawn ? resolve(drawn) : fail()))
  })
}
