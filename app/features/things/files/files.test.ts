import { arrangeRows } from '@fendles/app/parts/lists/arrangeRows'
import { MOMENT } from '@fendles/app/parts/things/testThing'
import type { ListedFile } from '@fendles/client/reads/files/listedFiles'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { idFrom } from '@fendles/core/ids/recordId'
import { formatFileSize } from '@fendles/core/wording/formatFileSize'
import { expect, test } from 'vitest'
import { extensionOf, fileMeta, fileTypeOf } from './fileFacts'
import { filesTable, sizeRangeOf } from './filesTable'

const file = (id: string, overrides: Partial<ListedFile> = {}): ListedFile => ({
  id,
  noteId: idFrom('note'),
  kind: 'file',
  mime: 'application/octet-stream',
  name: null,
  byteSize: null,
  upload: null,
  createdAt: '2026-03-01T10:00:00.000000Z',
  fendleIds: [],
  ...overrides,
})

test.each([
  ['Report.PDF', '.pdf'],
  ['name.tar.gz', '.gz'],
])('the extension of “%s” is “%s”', (name, extension) => {
  expect(extensionOf(name)).toBe(extension)
})

test.each(['.bashrc', 'file.', 'x.abcdefghi', null])('finds no extension in “%s”', (name) => {
  expect(extensionOf(name)).toBeNull()
})

test.each([
  ['Application/PDF; charset=binary', null, 'pdf'],
  ['application/octet-stream', 'a.pdf', 'pdf'],
  ['application/pdf', 'a.jpg', 'pdf'],
  ['image/heic', null, 'image'],
  ['text/csv', null, 'doc'],
  ['video/mp4', 'a.mp4', 'other'],
  ['application/zip', 'a.docx', 'doc'],
  ['', null, 'other'],
])('a file with the MIME type "%s" and the name %s has the type "%s"', (mime, name, type) => {
  expect(fileTypeOf({ mime, name })).toBe(type)
})

test.each([
  [999, '999 B', 'under1'],
  [999_499, '999 KB', 'under1'],
  [999_500, '1.0 MB', 'under1'],
  [5_000_000, '5.0 MB', 'from1to5'],
  [5_000_001, '5.0 MB', 'over5'],
  [1_000_000_000, '1.0 GB', 'over5'],
])('writes a size of %s bytes as "%s"', (bytes, words, range) => {
  expect(formatFileSize(bytes)).toBe(words)
  expect(sizeRangeOf(bytes)).toBe(range)
})

test.each([
  ['an unknown size', null],
  ['a negative size', -1],
])('writes nothing for %s', (_which, bytes) => {
  expect(formatFileSize(bytes)).toBeNull()
  expect(sizeRangeOf(bytes)).toBeNull()
})

test.each([
  [
    'a PDF that is being uploaded',
    { mime: 'application/pdf', byteSize: 2_400_000, upload: 'waiting' },
    ['PDF · 2.4 MB', ' · uploading'],
  ],
  ['a file that couldn’t be uploaded', { upload: 'failed' }, ['upload failed']],
  ['a ZIP file', { name: 'a.zip', byteSize: 1000 }, ['.zip · 1 KB']],
  ['a file without a name or size', {}, []],
] as const)('describes %s', (_which, given, runs) => {
  expect(fileMeta(file('a', given)).map(({ text }) => text)).toEqual(runs)
})

test.each([
  ['type', 'type_order', false, ['doc', 'image', 'pdf', 'mp4', 'zip']],
  ['type in reverse', 'type_order', true, ['zip', 'mp4', 'pdf', 'image', 'doc']],
  ['size', 'size', false, ['zip', 'pdf', 'doc', 'image', 'mp4']],
  ['size in reverse', 'size', true, ['pdf', 'zip', 'doc', 'image', 'mp4']],
])('sorts files by %s', (_order, by, reversed, ids) => {
  const files = [
    file('doc', { mime: 'text/plain' }),
    file('zip', { name: 'a.zip', byteSize: 10 }),
    file('pdf', { mime: 'application/pdf', byteSize: 20 }),
    file('image', { mime: 'image/png' }),
    // A size of 0 counts as unknown.
    file('mp4', { name: 'b.mp4', byteSize: 0 }),
  ]
  const context = { fendles: buildFendleTree([]), ...MOMENT }
  const view = { sort: { by, reversed }, group: null }
  expect(arrangeRows(files, { table: filesTable, view, context }).map(({ id }) => id)).toEqual(ids)
})
