import type { ListedFile } from '@fendles/client/reads/listedFiles'
import { factLine } from '@fendles/core/wording/factLine'
import { formatFileSize } from '@fendles/core/wording/formatFileSize'
import { SEPARATOR } from '@fendles/core/wording/typography'

export type FileType = 'pdf' | 'image' | 'doc' | 'other'

/** In the order of the filter. `word` is the type of a single file, shown in its row. */
export const fileTypes: readonly { id: FileType; label: string; word: string | null }[] = [
  { id: 'pdf', label: 'PDFs', word: 'PDF' },
  { id: 'image', label: 'Images', word: 'Image' },
  { id: 'doc', label: 'Documents', word: 'Document' },
  { id: 'other', label: 'Other', word: null },
]

/** Many file pickers report these types for every file, so the name decides. */
const UNKNOWN_TYPES = ['', 'application/octet-stream', 'binary/octet-stream']

const DOCUMENT_TYPES =
  /^(?:text\/|application\/(?:rtf|msword|json|vnd\.(?:ms-|openxmlformats-|oasis\.opendocument)))/

const TYPES_OF_ENDINGS: readonly [FileType, readonly string[]][] = [
  ['pdf', ['.pdf']],
  ['image', ['.jpg', '.jpeg', '.png', '.gif', '.webp', '.heic', '.heif', '.avif', '.bmp']],
  [
    'doc',
    [
      '.txt',
      '.md',
      '.csv',
      '.json',
      '.rtf',
      '.doc',
      '.docx',
      '.xls',
      '.xlsx',
      '.ppt',
      '.pptx',
    ].concat(['.odt', '.ods', '.odp', '.pages', '.numbers', '.key']),
  ],
]

type Named = Pick<ListedFile, 'mime' | 'name'>

export function fileTypeOf({ mime, name }: Named): FileType {
  const type = mime.split(';', 1)[0]?.trim().toLowerCase() ?? ''
  if (!UNKNOWN_TYPES.includes(type)) {
    if (type === 'application/pdf') return 'pdf'
    if (type.startsWith('image/')) return 'image'
    if (DOCUMENT_TYPES.test(type)) return 'doc'
  }
  const ending = endingOf(name) ?? ''
  return TYPES_OF_ENDINGS.find(([, endings]) => endings.includes(ending))?.[0] ?? 'other'
}

/** The extension of a file name, such as ".pdf". */
export function endingOf(name: string | null): string | null {
  return /[^./]+(\.[a-z0-9]{1,8})$/i.exec(name?.trim() ?? '')?.[1]?.toLowerCase() ?? null
}

const PROBLEM = 'upload failed'

/** The details shown after the note's title: "PDF · 2.4 MB · uploading". */
export function fileMeta(file: ListedFile): { text: string; isProblem: boolean }[] {
  const word = fileTypes.find(({ id }) => id === fileTypeOf(file))?.word ?? endingOf(file.name)
  const known = factLine([word, formatFileSize(file.byteSize)])
  const state = file.upload && (file.upload === 'failed' ? PROBLEM : 'uploading')
  const runs = [
    { text: known, isProblem: false },
    { text: state && `${known ? SEPARATOR : ''}${state}`, isProblem: state === PROBLEM },
  ]
  return runs.flatMap(({ text, isProblem }) => (text ? { text, isProblem } : []))
}
