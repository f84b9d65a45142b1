import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { fileLabel, noteFileTiles } from './noteFileTiles'

const picture: NoteFile = {
  id: 'a',
  noteId: idFrom('n'),
  kind: 'image',
  mime: 'image/jpeg',
  name: 'beach.jpg',
  byteSize: 9,
  width: null,
  height: null,
  durationSec: null,
  inline: 0,
  isInText: 0,
  upload: null,
  problem: null,
  isTheirs: 0,
}
const video = { ...picture, kind: 'video', durationSec: 3725 } as const
const paper = { ...picture, kind: 'pdf', mime: 'application/pdf', name: 'lease.v2.pdf' } as const
const nameless = { ...paper, kind: 'file', mime: 'application/zip', name: null } as const

test.each([
  [picture, 'Attached image, tap to open'],
  [{ ...picture, upload: 'waiting' } as const, 'Attached image, uploading'],
  [{ ...picture, upload: 'failed' } as const, 'Photo not uploaded Tap for options'],
  [
    { ...video, upload: 'failed', problem: 'Too large to upload.' } as const,
    'Video not uploaded: Too large to upload. Tap for options',
  ],
  [video, 'Attached video, 1:02:05, tap to play'],
  [{ ...video, durationSec: null }, 'Attached video, tap to play'],
  [paper, 'Attached PDF file, lease.v2.pdf'],
  [nameless, 'Attached ZIP file, File'],
])('labels a file for screen readers: $1', (file, label) => {
  expect(fileLabel(file)).toBe(label)
})

const tileData = { thumbnails: [{ data: 'data:1' }], uploadProgress: new Map([['a', 0.58]]) }

test('a tile shows the file’s thumbnail, and its upload progress in steps of 10%', () => {
  const tiles = noteFileTiles([picture], tileData)
  expect(tiles).toMatchObject([{ picture: 'data:1', type: '', state: 'sent', part: 0.5 }])
})

test('the last tile represents all files that don’t fit, and shows one that couldn’t be uploaded', () => {
  const tilesOf = (count: number) => noteFileTiles(Array(count).fill(picture), tileData)
  expect(tilesOf(3).map(({ more }) => more)).toEqual([null, null, null])
  expect(tilesOf(4).map(({ more }) => more)).toEqual([null, null, 2])
  expect(tilesOf(4).at(-1)?.label).toBe('2 more files, tap to open')

  const failed = { ...picture, id: 'f', upload: 'failed' } as const
  const [, , last] = noteFileTiles([...Array(5).fill(picture), failed], tileData)
  expect(last).toMatchObject({ id: 'f', state: 'failed', more: 4 })
})
