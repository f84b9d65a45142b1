import type { NoteId } from '../ids/recordId'
import { type AttachmentMime, attachmentMimeSchema } from '../wire/attachments'

// Where files are stored in an account's folder on a device.

/** Other apps on a phone recognize a file's type by its extension. */
const EXTENSIONS: Record<AttachmentMime, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/heic': 'heic',
  'image/heif': 'heif',
  'image/avif': 'avif',
  'image/bmp': 'bmp',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'audio/mpeg': 'mp3',
  'audio/mp4': 'm4a',
  'audio/x-m4a': 'm4a',
  'audio/aac': 'aac',
  'audio/wav': 'wav',
  'audio/ogg': 'ogg',
  'audio/flac': 'flac',
  'application/pdf': 'pdf',
  'text/plain': 'txt',
  'text/markdown': 'md',
  'text/csv': 'csv',
  'application/json': 'json',
  'application/msword': 'doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'application/zip': 'zip',
  'application/octet-stream': 'bin',
}

const MIMES = new Map<string, AttachmentMime>([
  ...attachmentMimeSchema.options.map((mime) => [EXTENSIONS[mime], mime] as const),
  ['jpeg', 'image/jpeg'],
  ['m4v', 'video/mp4'],
])

const UNKNOWN = 'application/octet-stream'

/**
 * The type to store a file as, based on what a picker or another app reports. Many report no type for PDFs and iPhone
 * photos. In that case, the file name decides.
 */
export function attachmentMime(
  reported: string | null | undefined,
  name: string | null = null,
): AttachmentMime {
  const plain = reported?.split(';')[0]?.trim().toLowerCase()
  const standardType = plain === 'image/jpg' ? 'image/jpeg' : plain
  const mime = attachmentMimeSchema.catch(UNKNOWN).parse(standardType)
  if (mime !== UNKNOWN) return mime
  const ending = /\.(\w+)$/.exec(name ?? '')?.[1] ?? ''
  return MIMES.get(ending.toLowerCase()) ?? UNKNOWN
}

export function attachmentPath({ id, mime }: { id: string; mime: string }): string {
  return `attachments/${id}.${fileExtension(mime)}`
}

export const fileExtension = (mime: string) => EXTENSIONS[attachmentMime(mime)]

export function soundPath(recordingId: string): string {
  return `recordings/${recordingId}.wav`
}

/**
 * The path of a file in another person's note. It contains a hash of the content (`byteVersion`), so that a different
 * file with the same id can't overwrite this one.
 */
export function sharedFilePath(file: { id: string; byteVersion: string; mime: string }): string {
  return `shared/${file.id}-${file.byteVersion}.${fileExtension(file.mime)}`
}

/** The text of the page a note links to, for reading offline. */
export function pageTextPath(noteId: NoteId): string {
  return `pages/${noteId}.txt`
}

/**
 * Finds the web addresses of pictures in `text`, and returns the paths of their copies on the
 * device. Skips pictures that the server doesn't store.
 */
export function pagePicturePaths(text: string): string[] {
  return [...text.matchAll(/\/files\/pictures\/([\w-]+)/g)].map(([, id]) => `pictures/${id}.img`)
}

const ARCHIVES = { library: 'exports/', note: 'note-exports/' }

export type ArchiveKind = keyof typeof ARCHIVES

/** Keeps the archive's own name, because people see it in the apps they send the archive to. */
export function archivePath(kind: ArchiveKind, filename: string): string {
  return ARCHIVES[kind] + filename
}

export function isArchivePath(path: string, kind?: ArchiveKind): boolean {
  const folders = kind ? [ARCHIVES[kind]] : Object.values(ARCHIVES)
  return folders.some((folder) => path.startsWith(folder))
}

export function idInPath(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1, path.lastIndexOf('.'))
}
