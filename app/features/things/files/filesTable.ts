import type { ListTable } from '@fendles/app/parts/lists/listTable'
import type { ListedFile } from '@fendles/client/reads/files/listedFiles'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { extensionOf, fileTypeOf, fileTypes } from './fileFacts'

const sizes = [
  { id: 'under1', label: 'Under 1 MB' },
  { id: 'from1to5', label: '1 to 5 MB' },
  { id: 'over5', label: 'Over 5 MB' },
] as const

export function sizeRangeOf(bytes: number | null): (typeof sizes)[number]['id'] | null {
  if (bytes === null || !(bytes > 0)) return null
  if (bytes < 1_000_000) return 'under1'
  return bytes <= 5_000_000 ? 'from1to5' : 'over5'
}

/** Type and size have two fields each: one to sort by, and one with the options of the filter. */
export const filesTable: ListTable<ListedFile> = {
  name: 'files',
  noun: 'file',
  fields: [
    {
      id: 'added',
      kind: 'time',
      label: 'Added',
      sort: 'Recently added',
      valueOf: ({ createdAt }) => createdAt,
    },
    {
      id: 'name',
      kind: 'name',
      label: 'Name',
      sort: 'Name',
      valueOf: ({ note }) => (note ? displayTitleOf(note) : null),
    },
    {
      id: 'type',
      kind: 'options',
      label: 'Type',
      inBand: true,
      options: fileTypes,
      valuesOf: (file) => [fileTypeOf(file)],
    },
    {
      id: 'type_order',
      kind: 'name',
      label: 'Type',
      sort: 'File type',
      valueOf: typeSortKey,
    },
    {
      id: 'size',
      kind: 'number',
      label: 'Size',
      sort: 'Size',
      valueOf: ({ byteSize }) => (byteSize ? byteSize : null),
    },
    {
      id: 'size_range',
      kind: 'options',
      label: 'Size',
      options: sizes,
      valuesOf: ({ byteSize }) => [sizeRangeOf(byteSize)].filter((range) => range !== null),
    },
    {
      id: 'upload',
      kind: 'options',
      label: 'Upload',
      options: [
        { id: 'failed', label: 'Upload failed' },
        { id: 'waiting', label: 'Uploading' },
        { id: 'sent', label: 'Uploaded' },
      ],
      valuesOf: ({ upload }) => [upload ?? 'sent'],
    },
    {
      id: 'fendle',
      kind: 'fendles',
      label: 'Fendle',
      sort: 'Fendle',
      inBand: true,
      valuesOf: ({ fendleIds }) => fendleIds,
    },
  ],
  sortedBy: 'added',
  groups: ['fendle', 'upload'],
}

/** Files of unknown types are last, sorted by extension. */
function typeSortKey(file: ListedFile): string {
  const word = fileTypes.find(({ id }) => id === fileTypeOf(file))?.word
  return word ?? `\uFFFF${extensionOf(file.name) ?? ''}`
}
