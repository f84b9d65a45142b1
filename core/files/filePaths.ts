import type { NoteId } from '../ids/recordId'
import { type AttachmentMime, attachmentMimeSchema } from '../wire/attachments'

// Where a file lies in its account's folder on a device. Its place follows from what is known of it
// everywhere, so a file that waits for the server and one kept for offline are found in the same way.

/** The apps and players of a phone tell a file's type by its extension. */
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
 * The type to keep a file under, from whatever a picker or another app says of it. Many say nothing of
 * a PDF or an iPhone's picture, whose name then tells.
 */
export function attachmentMime(
  reported: string | null | undefined,
  name: string | null = null,
): AttachmentMime {
  const plain = reported?.split(';')[0]?.trim().toLowerCase()
  const known = plain === 'image/jpg' ? 'image/jpeg' : plain
  const mime = attachmentMimeSchema.catch(UNKNOWN).parse(known)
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
 * A file of somebody else's note. Its bytes are part of the name: whatever id another person gives to a
 * file, it never lies in the place of one's own.
 */
export function sharedFilePath(file: { id: string; byteVersion: string; mime: string }): string {
  return `shared/${file.id}-${file.byteVersion}.${fileExtension(file.mime)}`
}

/** The words of the page that a note links to, to be read offline. */
export function pageWordsPath(noteId: NoteId): string {
  return `pages/${noteId}.txt`
}

/** The pictures that the server keeps of pages, for all of their addresses in a text. */
export function pagePicturePaths(text: string): string[] {
  return [...text.matchAll(/\/files\/pictures\/([\w-]+)/g)].map(([, id]) => `pictures/${id}.img`)
}

/** Archives on their way out of the app: of the whole library, and of one note. */
const ARCHIVES = { library: 'exports/', note: 'note-exports/' }

export type ArchiveKind = keyof typeof ARCHIVES

/** Other apps see an archive under its name. */
export function archivePath(kind: ArchiveKind, filename: string): string {
  return ARCHIVES[kind] + filename
}

export function isArchivePath(path: string, kind?: ArchiveKind): boolean {
  const folders = kind ? [ARCHIVES[kind]] : Object.values(ARCHIVES)
  return folders.some((folder) => path.startsWith(folder))
}

/** The id of the file, recording or note that lies at a path. */
export function idInPath(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1, path.lastIndexOf('.'))
}
