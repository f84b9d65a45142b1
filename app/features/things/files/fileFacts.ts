import type { ListedFile } from '@fendles/client/reads/files/listedFiles'
import { attachmentMime } from '@fendles/core/files/filePaths'
import { factLine } from '@fendles/core/wording/factLine'
import { formatFileSize } from '@fendles/core/wording/formatFileSize'
import { SEPARATOR } from '@fendles/core/wording/typography'

export type FileType = 'pdf' | 'image' | 'doc' | 'other'

/** The options of the "Type" filter. `word` is shown in the row of a single file. */
export const fileTypes: readonly { id: FileType; label: string; word: string | null }[] = [
  { id: 'pdf', label: 'PDFs', word: 'PDF' },
  { id: 'image', label: 'Images', word: 'Image' },
  { id: 'doc', label: 'Documents', word: 'Document' },
  { id: 'other', label: 'Other', word: null },
]

const DOCUMENT_TYPES =
  /^(?:text\/|application\/(?:rtf|msword|json|vnd\.(?:ms-|openxmlformats-|oasis\.opendocument)))/

/** Extensions of documents for which `attachmentMime` has no type. */
const DOCUMENT_EXTENSIONS = ['.rtf', '.odt', '.ods', '.odp', '.pages', '.numbers', '.key']

/** Many file pickers report the same MIME type for every file. Then the extension decides. */
export function fileTypeOf({ mime, name }: Pick<ListedFile, 'mime' | 'name'>): FileType {
  const ending = extensionOf(name) ?? ''
  const type = typeOfMime(mime) ?? typeOfMime(attachmentMime(null, ending))
  return type ?? (DOCUMENT_EXTENSIONS.includes(ending) ? 'doc' : 'other')
}

function typeOfMime(mime: string): FileType | null {
  const plain = mime.split(';', 1)[0]?.trim().toLowerCase() ?? ''
  if (plain === 'application/pdf') return 'pdf'
  if (plain.startsWith('image/')) return 'image'
  return DOCUMENT_TYPES.test(plain) ? 'doc' : null
}

/** Includes the dot: ".pdf". */
export function extensionOf(name: string | null): string | null {
  return /[^./]+(\.[a-z0-9]{1,8})$/i.exec(name?.trim() ?? '')?.[1]?.toLowerCase() ?? null
}

const PROBLEM = 'upload failed'

/** Such as "PDF · 2.4 MB · uploading". */
export function fileMeta(file: ListedFile): { text: string; isProblem: boolean }[] {
  const word = fileTypes.find(({ id }) => id === fileTypeOf(file))?.word ?? extensionOf(file.name)
  const details = factLine([word, formatFileSize(file.byteSize)])
  const state = file.upload && (file.upload === 'failed' ? PROBLEM : 'uploading')
  const runs = [
    { text: details, isProblem: false },
    { text: state && `${details ? SEPARATOR : ''}${state}`, isProblem: state === PROBLEM },
  ]
  return runs.flatMap(({ text, isProblem }) => (text ? { text, isProblem } : []))
}
