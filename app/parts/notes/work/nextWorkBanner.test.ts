import { expect, test } from 'vitest'
import { type BannerState, nextWorkBanner } from './nextWorkBanner'
import { type NoteWork, noteWork } from './noteWork'

const sorting = { kind: 'sorting', step: null } as const
const upload = { done: 1, total: 3 }

test.each<[string, Parameters<typeof noteWork>[0], string | undefined]>([
  ['shows nothing without work', {}, undefined],
  ['shows nothing until the note has been sent', { progress: { kind: 'waiting' } }, undefined],
  ['shows that a note is being filed', { progress: sorting }, 'Sorting'],
  [
    'shows that a link is being read',
    { progress: { ...sorting, step: 'enriching' } },
    'Reading the link',
  ],
  ['shows an upload rather than the filing', { progress: sorting, upload }, 'Uploading 2 of 3'],
  ['shows nothing once all files are uploaded', { upload: { done: 3, total: 3 } }, undefined],
  [
    'shows the cleanup of a transcript rather than an upload',
    { progress: sorting, upload, isTidying: true },
    'Cleaning up your words',
  ],
  [
    'shows a writing tool rather than anything else',
    { progress: sorting, upload, isTidying: true, tool: 'list' },
    'Making a list',
  ],
])('%s', (_title, underWay, wording) => {
  expect(noteWork(underWay)?.wording).toBe(wording)
})

const sort: NoteWork = { kind: 'filing', wording: 'Sorting' }
const read: NoteWork = { kind: 'filing', wording: 'Reading the link' }

function wordingOf(banner: BannerState | null): string {
  if (!banner) return 'nothing'
  return banner.isDone ? 'done' : banner.wording
}

/** The texts that the banner shows over time. As on the page, it is updated after each change and at its `nextAt`. */
function shownTexts(changes: readonly [number, NoteWork | null][]): string[] {
  const texts: string[] = []
  let banner: BannerState | null = null
  let work: NoteWork | null = null
  for (let now = 0; now <= 5000; now += 100) {
    const change = changes.find(([at]) => at === now)
    if (change) work = change[1]
    if (change || (banner?.nextAt && banner.nextAt <= now)) {
      const before = wordingOf(banner)
      banner = nextWorkBanner(banner, work, now)
      if (wordingOf(banner) !== before) texts.push(`${now} ${wordingOf(banner)}`)
    }
  }
  return texts
}

test.each<[string, [number, NoteWork | null][], string[]]>([
  [
    'shows short work long enough to be read',
    [
      [0, sort],
      [200, null],
    ],
    ['0 Sorting', '700 done', '1900 nothing'],
  ],
  [
    'shows a step long enough to be read, even if the next one follows quickly',
    [
      [0, sort],
      [300, read],
      [2000, null],
    ],
    ['0 Sorting', '700 Reading the link', '2000 done', '3200 nothing'],
  ],
  [
    'shows new work at once if the previous work is done',
    [
      [0, sort],
      [1000, null],
      [1500, read],
    ],
    ['0 Sorting', '1000 done', '1500 Reading the link'],
  ],
])('%s', (_title, changes, wording) => {
  expect(shownTexts(changes)).toEqual(wording)
})
