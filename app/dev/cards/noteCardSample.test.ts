import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import type { CardFacts } from './cardFacts'
import { metaWithTasks, noteCardSample, spokenNoteCard } from './noteCardSample'
import { testNote, testSample } from './testSample'

const facts: CardFacts = {
  noteId: idFrom('trip'),
  placeLabel: 'Gothenburg',
  status: 'classified',
  step: 'done',
  things: '[]',
}
const context = {
  now: new Date('2026-03-05T12:00:00Z'),
  zone: 'UTC',
  progress: null,
  pigment: null,
}
const sampleOf = (changes: Partial<typeof testNote>, otherFacts: Partial<CardFacts> = {}) =>
  noteCardSample({ ...testNote, ...changes }, { ...context, facts: { ...facts, ...otherFacts } })

test.each([
  ['Travel', '2 Mar · Travel'],
  [null, '2 Mar · Gothenburg'],
  [' ', '2 Mar'],
])('with the fendle name %j, the details below the title are "%s"', (fendleName, meta) => {
  expect(sampleOf({ fendleName }).meta).toBe(meta)
})

test('shows the picture of the page that a note links to', () => {
  const enrichment = '{"imageUrl":" https://pictures.example/fjord.jpg "}'
  expect(sampleOf({ enrichment }).imageUrl).toBe('https://pictures.example/fjord.jpg')
})

test.each([
  ['the picture’s address is a number', '{"imageUrl":7}'],
  ['the picture’s address is blank', '{"imageUrl":" "}'],
  ['the page’s details are a list', '["imageUrl"]'],
  ['the page’s details are broken JSON', '{'],
  ['the page’s details are missing', null],
])('shows no picture if %s', (_reason, enrichment) => {
  expect(sampleOf({ enrichment }).imageUrl).toBeNull()
})

test('chooses the first thing that isn’t a task as the subject', () => {
  const things = JSON.stringify([
    { kind: 'task', name: 'Book a cabin', attributes: '{}', lat: null, lng: null },
    { kind: 'book', name: 'Fjords', attributes: '{"coverUrl":"https://a.example/1"}' },
  ])
  const { subject, things: found } = sampleOf(
    { sourceUrl: 'https://WWW.Fjords.example/a' },
    { things },
  )
  expect(subject).toEqual({ kind: 'book', name: 'Fjords', host: 'fjords.example' })
  expect(found[1]).toMatchObject({ pictureUrl: 'https://a.example/1' })
})

test('shows the progress of filing in place of the date', () => {
  const failed = sampleOf({}, { status: 'pending', step: 'failed' })
  expect(failed.work).toEqual({ label: 'Couldn’t file this yet', hasFailed: true })
  expect(spokenNoteCard(failed)).toBe('Trip to Oslo. Couldn’t file this yet')
  const progress = { kind: 'sorting', step: 'enriching' } as const
  const sorted = noteCardSample(testNote, { ...context, facts, progress })
  expect(sorted.work).toEqual({ label: 'Reading the link', hasFailed: false })
})

test.each([
  ['2 Mar', 0, '2 Mar'],
  ['2 Mar', 1, '2 Mar · 1 task'],
  ['', 2, '2 tasks'],
  ['', 0, ''],
])('with the date %j and %i open tasks, a card’s last line is %j', (meta, openTasks, line) => {
  expect(metaWithTasks(testSample({ meta, openTasks }))).toBe(line)
})
