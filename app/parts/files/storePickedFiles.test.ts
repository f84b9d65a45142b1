import { FILE_MAX_BYTES, VIDEO_UPLOAD_MAX_BYTES } from '@fendles/core/limits/limits'
import { expect, test, vi } from 'vitest'
import type { PickedSource } from '../../base/platform/files/filePort'
import { storePickedFiles } from './storePickedFiles'

vi.mock('../../base/frame/appLog')

const source = (mime: string | null, more: Partial<PickedSource> = {}): PickedSource => ({
  address: 'blob:1',
  name: 'a',
  mime,
  byteSize: null,
  width: null,
  height: null,
  durationMs: null,
  ...more,
})
const picture = source('image/jpg')
const clip = source('video/mp4')

/** Every address leads to a file of `byteSize` bytes, except for "gone" and "too much". */
async function keep(picked: PickedSource[], byteSize: number) {
  const stored = new Set<string>()
  const accepted: string[] = []
  const files = {
    async copyIn(path: string, from: string) {
      if (from === 'gone') throw new Error('There is no such file.')
      if (from === 'too much') throw new DOMException('', 'QuotaExceededError')
      stored.add(path)
      return byteSize
    },
    remove: async (path: string) => void stored.delete(path),
  }
  const refusal = await storePickedFiles(files, picked, ({ kind, mime }) =>
    accepted.push(`${kind} ${mime}`),
  )
  expect(stored.size).toBe(accepted.length)
  return { accepted, refusal }
}

test.each([
  [picture, 'image image/jpeg'],
  [source('video/x-m4v'), 'video video/mp4'],
  [source(null, { name: 'clip.MOV' }), 'video video/quicktime'],
  [source('application/pdf'), 'pdf application/pdf'],
  [source('application/octet-stream', { name: 'Lease.PDF' }), 'pdf application/pdf'],
  [source(null, { name: 'IMG_1.HEIC' }), 'image image/heic'],
  [source('text/html', { name: 'page.html' }), 'file application/octet-stream'],
])('recognizes the kind and type of a file: $1', async (picked, accepted) => {
  expect(await keep([picked], 9)).toEqual({ accepted: [accepted], refusal: null })
})

test.each([
  ['a picture that is gone', [source('image/png', { address: 'gone' })], 9, 'that image · couldn'],
  ['an empty file', [source('text/csv')], 0, "that file · it's empty"],
  ['a file that turns out to be too large', [picture], FILE_MAX_BYTES + 1, 'image · too large'],
  [
    'a file whose known size is too large',
    // The size must be checked first, because copying from this address fails.
    [{ ...picture, byteSize: 1e9, address: 'gone' }],
    9,
    'too large',
  ],
  ['a video over its limit', [clip], VIDEO_UPLOAD_MAX_BYTES + 1, "video · it's over 750 MB"],
  ['a video of an hour', [{ ...clip, durationMs: 3.6e6 }], 9, "video · it's over 30 minutes"],
  [
    'several files for different reasons',
    [source('text/csv', { name: 'Costs.csv' }), { ...clip, name: 'Film.mp4', byteSize: 1e9 }],
    0,
    "attach 2 files · Costs.csv (it's empty) and Film.mp4 (it's over 750 MB)",
  ],
  ['many files', [picture, picture, picture, picture, clip], 0, "a (it's empty) and 2 more"],
  [
    'several files when the device is full',
    [picture, picture].map((one) => ({ ...one, address: 'too much' })),
    9,
    'attach 2 files · there is no room left on this device',
  ],
  [
    'a file when the device is full',
    [{ ...picture, address: 'too much' }],
    9,
    'no room left on this device',
  ],
])('refuses %s and leaves nothing behind', async (_what, picked, byteSize, words) => {
  const { accepted, refusal } = await keep(picked, byteSize)
  expect(accepted).toEqual([])
  expect(refusal?.replaceAll('’', "'")).toContain(words)
})

test('names the refused file if several files were picked', async () => {
  const film = { ...clip, name: 'Wedding.mp4', byteSize: 1e9 }
  const { accepted, refusal } = await keep([picture, film, source('text/csv')], 9)
  expect(accepted).toHaveLength(2)
  expect(refusal).toBe('Couldn’t attach Wedding.mp4 · it’s over 750 MB')
})
