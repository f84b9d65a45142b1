import { type FilePicker, type PickedSource, UNMEASURED } from './filePort'

const MEDIA = 'image/*,video/*'

export const filePicker: FilePicker = {
  mayOpen: () => navigator.userActivation.isActive,
  pictures: () => choose({ accept: MEDIA, multiple: true }),
  // Opens the camera on phones, and the file dialog elsewhere.
  camera: () => choose({ accept: MEDIA, capture: 'environment' }),
  film: null,
  documents: () => choose({ multiple: true }),
  undelivered: async () => [],
}

type Options = { accept?: string; capture?: string; multiple?: boolean }

function choose(options: Options): Promise<PickedSource[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', ...options })
  return new Promise((resolve, reject) => {
    input.addEventListener('cancel', () => resolve([]))
    input.addEventListener('change', () => {
      Promise.all(Array.from(input.files ?? [], sourceOf)).then(resolve, reject)
    })
    input.click()
  })
}

export async function sourceOf(file: File): Promise<PickedSource> {
  const address = URL.createObjectURL(file)
  const measured = file.type.startsWith('video/')
    ? await measureVideo(address)
    : await measurePicture(file)
  const { name, type, size: byteSize } = file
  return { address, name, mime: type || null, byteSize, ...measured }
}

type Measures = Pick<PickedSource, 'width' | 'height' | 'durationMs'>

async function measurePicture(file: File): Promise<Measures> {
  if (!file.type.startsWith('image/')) return UNMEASURED
  try {
    const picture = await createImageBitmap(file)
    const { width, height } = picture
    picture.close()
    return { width, height, durationMs: null }
  } catch {
    // Some formats can't be decoded by every browser, but the file can be added anyway.
    return UNMEASURED
  }
}

function measureVideo(address: string): Promise<Measures> {
  const video = document.createElement('video')
  return new Promise((resolve) => {
    video.onerror = () => resolve(UNMEASURED)
    video.onloadedmetadata = () => {
      const { videoWidth: width, videoHeight: height, duration } = video
      const durationMs = Number.isFinite(duration) ? duration * 1000 : null
      resolve({ width: width || null, height: height || null, durationMs })
    }
    video.preload = 'metadata'
    video.src = address
  })
}
