import type { SourceMedia } from '@fendles/core/wire/noteSource'
import { expect, test } from 'vitest'
import { linkableMoment, momentInSource, sourcePlayback } from './sourcePlayback'
import { testSource } from './testSource'

const stored: SourceMedia = { id: 'clip', type: 'video', url: '/kept/clip', status: 'stored' }

test.each([
  ['a video on our server plays on its card', 'video', [stored], 'here'],
  [
    'a video that we can’t play ourselves plays on its site',
    'video',
    [{ ...stored, playable: 'external' }],
    'there',
  ],
  [
    'an article’s video that we don’t store plays on its site',
    'article',
    [{ ...stored, status: 'external' }],
    'there',
  ],
  ['a video without a known file plays on its site', 'video', [], 'there'],
  ['an article without a video plays nothing', 'article', [], 'nowhere'],
] as const)('%s', (_case, kind, media, playback) => {
  expect(sourcePlayback(testSource({ kind, media: [...media] })).kind).toBe(playback)
})

test('recognizes links to moments of the note’s source', () => {
  const video = testSource({ kind: 'video' })
  expect(momentInSource('https://example.org/soup#t=75', video)).toBe(75)
  expect(momentInSource('https://example.org/soup', video)).toBeNull()
  expect(momentInSource('https://example.org/bread#t=75', video)).toBeNull()
  expect(momentInSource('https://example.org/soup#t=75', testSource())).toBeNull()
})

test('adds no link for a video without an address', () => {
  expect(linkableMoment('https://example.org/soup', 0)).toMatchObject({ startSec: 0 })
  expect(linkableMoment('', 75)).toBeNull()
})
