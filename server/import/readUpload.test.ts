import { expect, test } from 'vitest'
import { readUpload } from './readUpload'

async function read(text: string, pieceLength = text.length, limits = {}) {
  const bytes = new TextEncoder().encode(text)
  const pieces = new ReadableStream<Uint8Array>({
    start(controller) {
      for (let at = 0; at < bytes.length; at += pieceLength) {
        controller.enqueue(bytes.slice(at, at + pieceLength))
      }
      controller.close()
    },
  })
  return Array.fromAsync(readUpload(pieces, { bytes: 1e6, noteBytes: 1e6, ...limits }))
}

test.each([
  [
    'a code and notes',
    { code: 'A', notes: [{ text: 'a' }, { text: 'b', tags: ['c', { d: [] }] }] },
  ],
  ['notes before the code', { notes: [{ text: '"[}\\"é,' }], code: 'A' }],
  ['unknown fields', { notes: [], by: { notes: [{ text: 'a' }], list: [1, [2]] }, code: null }],
])('reads an upload with %s, in pieces of any size', async (_what, upload) => {
  const parts = Object.entries(upload).flatMap(([key, value]): object[] => {
    if (key === 'code') return [{ code: value }]
    return key === 'notes' ? (value as object[]).map((note) => ({ note })) : []
  })
  for (const length of [1, 2, 7, 1000]) {
    expect(await read(JSON.stringify(upload), length)).toEqual(parts)
    expect(await read(JSON.stringify(upload, null, 2), length)).toEqual(parts)
  }
})

test.each([
  ['an empty upload', '', {}, 'incomplete'],
  ['a bracket too many', '[]]', {}, 'incomplete'],
  ['an upload that breaks off', '{"code":"A","notes":[{"text":"a"}', {}, 'incomplete'],
  ['a note that isn’t valid JSON', '{"notes":[{"text":}]}', {}, 'incomplete'],
  ['too many bytes', '{"notes":[{"text":"aaaaaaaa"}]}', { bytes: 20 }, 'too much at once'],
  ['a note that is too long', '{"notes":[{"text":"aaaaaaaa"}]}', { noteBytes: 10 }, 'too long'],
])('refuses %s', async (_what, text, limits, message) => {
  await expect(read(text, 5, limits)).rejects.toThrow(message)
})
