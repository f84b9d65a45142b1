import { expect, test } from 'vitest'
import { nextWorkBanner, type WorkBanner } from './nextWorkBanner'
import { type NoteWork, noteWork } from './noteWork'

const sorting = { kind: 'sorting', step: null } as const
const upload = { done: 1, total: 3 }

test.each<[Parameters<typeof noteWork>[0], string | undefined]>([
  [{}, undefined],
  [{ progress: { kind: 'waiting' } }, undefined],
  [{ progress: sorting }, 'Sorting'],
  [{ progress: { ...sorting, step: 'enriching' } }, 'Reading the link'],
  [{ progress: sorting, upload }, 'Uploading 2 of 3'],
  [{ upload: { done: 3, total: 3 } }, undefined],
  [{ progress: sorting, upload, isTidying: true }, 'Cleaning up your words'],
  [{ progress: sorting, upload, isTidying: true, tool: 'list' }, 'Making a list'],
])('shows one text for %j: %s', (underWay, wording) => {
  expect(noteWork(underWay)?.wording).toBe(wording)
})

const sort: NoteWork = { kind: 'filing', wording: 'Sorting' }
const read: NoteWork = { kind: 'filing', wording: 'Reading the link' }

function wordingOf(banner: WorkBanner | null): string {
  if (!banner) return 'nothing'
  return banner.isDone ? 'done' : banner.wording
}

/** Advances the time as the page does: with each change, and when the banner asks for it. */
function shown(changes: readonly [number, NoteWork | null][]): string[] {
  const seen: string[] = []
  let banner: WorkBanner | null = null
  let work: NoteWork | null = null
  for (let now = 0; now <= 5000; now += 100) {
    const change = changes.find(([at]) => at === now)
    if (change) work = change[1]
    if (change || (banner?.nextAt && banner.nextAt <= now)) {
      const before = wordingOf(banner)
      banner = nextWorkBanner(banner, work, now)
      if (wordingOf(banner) !== before) seen.push(`${now} ${wordingOf(banner)}`)
    }
  }
  return seen
}

test.each<[string, [number, NoteWork | null][], string[]]>([
  [
    'short work',
    [
      [0, sort],
      [200, null],
    ],
    ['0 Sorting', '700 done', '1900 nothing'],
  ],
  [
    'a quick next step',
    [
      [0, sort],
      [300, read],
      [2000, null],
    ],
    ['0 Sorting', '700 Reading the link', '2000 done', '3200 nothing'],
  ],
  [
    'new work while the banner still says that the last is done',
    [
      [0, sort],
      [1000, null],
      [1500, read],
    ],
    ['0 Sorting', '1000 done', '1500 Reading the link'],
  ],
])('shows each text long enough to be read: %s', (_, changes, wording) => {
  expect(shown(changes)).toEqual(wording)
})
