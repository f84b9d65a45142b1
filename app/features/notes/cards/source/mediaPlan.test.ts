import type { SourceMedia } from '@fendles/core/wire/noteSource'
import { expect, test } from 'vitest'
import { mediaPlan } from './mediaPlan'

function entry(id: string, type: SourceMedia['type'], change: Partial<SourceMedia> = {}) {
  return { id, type, url: `/kept/${id}`, status: 'stored', ...change } as const
}

const clip = entry('clip', 'video', { playable: 'here', durationSec: 75 })
const poster = entry('poster', 'poster')

test('combines a video with the poster that follows it', () => {
  const plan = mediaPlan([clip, poster, entry('sound', 'audio'), entry('one', 'image')])
  expect(plan).toMatchObject([
    { kind: 'video', poster, plays: 'here', durationSec: 75 },
    { kind: 'picture', key: 'one' },
  ])
  expect(mediaPlan([poster])).toMatchObject([{ kind: 'picture' }])
})

test('keeps a place for missing pictures, and shows a video even if its poster is missing', () => {
  const failed = { status: 'failed', url: null } as const
  const media = [
    clip,
    entry('poster', 'poster', failed),
    entry('one', 'image', failed),
    entry('two', 'image'),
  ]
  expect(mediaPlan(media)).toEqual([
    expect.objectContaining({ kind: 'video', poster: null, plays: 'here' }),
    { kind: 'missing', key: 'one', link: null },
    expect.objectContaining({ kind: 'picture', key: 'two' }),
  ])
})

test('never loads anything from the original site', () => {
  const external = { status: 'external', url: 'https://cdn.example/x' } as const
  const plan = mediaPlan([
    entry('clip', 'video', { ...external, playable: 'here' }),
    entry('poster', 'poster', external),
    entry('one', 'image', { ...external, originalUrl: 'https://example.org/x' }),
  ])
  expect(plan).toEqual([
    expect.objectContaining({ kind: 'video', poster: null, plays: 'there' }),
    { kind: 'missing', key: 'one', link: 'https://example.org/x' },
  ])
})
