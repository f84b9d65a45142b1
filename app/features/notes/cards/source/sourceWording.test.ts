import type { NoteSource, SourceMedia } from '@fendles/core/wire/noteSource'
import { expect, test } from 'vitest'
import {
  sourceByline,
  sourceChipLabel,
  sourceFailureWording,
  sourcePartialLine,
  sourceReadingLine,
  sourceTitle,
} from './sourceWording'
import { saidAt, testSource, testTranscript } from './testSource'

const picture: SourceMedia = { id: 'one', type: 'image', url: '/kept/one', status: 'stored' }
const video: SourceMedia = { ...picture, type: 'video', durationSec: 75 }
const insta = { platform: 'instagram', url: 'https://www.instagram.com/p/abcde/' }

test.each<[string, Partial<NoteSource>]>([
  ['example.org', {}],
  ['YouTube · 1:02:05', { kind: 'video', platform: 'youtube', durationSec: 3725 }],
  ['Recording · 0:59', { kind: 'audio', url: '', durationSec: 59.9 }],
  ['Instagram · Photo', { ...insta, kind: 'image_post' }],
  ['Instagram · Photo', { ...insta, kind: null, media: [picture] }],
  ['Instagram · 1:15', { ...insta, kind: null, media: [video] }],
  ['Instagram', { ...insta, kind: null }],
  ['Instagram · 2 photos', { ...insta, kind: 'carousel', media: [picture, picture] }],
  ['Instagram · 1 photo, 2 videos', { ...insta, kind: 'carousel', media: [video, picture, video] }],
  ['Link', { url: '', kind: 'file' }],
])('labels a source "%s"', (label, fields) => {
  expect(sourceChipLabel(testSource(fields))).toBe(label)
})

const mira = { name: 'Mira  Okoye', handle: '@mira' }

test.each<[string, string | null, Partial<NoteSource>]>([
  ['Leek soup', 'Mira Okoye', { title: ' Leek\nsoup ', author: mira }],
  [
    'Soup day',
    '@mira',
    { caption: '\n Soup day \nAgain', author: { name: null, handle: '@mira' } },
  ],
  ['@mira', 'Mira Okoye', { author: mira }],
  ['Mira Okoye', null, { author: { name: 'Mira Okoye', handle: ' ' } }],
  ['mira okoye', null, { title: 'mira okoye', author: mira }],
  ['example.org/soup', null, {}],
])('shows the title %j and the author %j for a source', (title, byline, fields) => {
  const source = testSource(fields)
  expect([sourceTitle(source), sourceByline(source)]).toEqual([title, byline])
})

test.each<[string, Partial<NoteSource>]>([
  ['The site asked for a login.', { failureCode: 'login_required' }],
  ['Instagram asked for a login.', { ...insta, failureCode: 'login_required' }],
  ['This post is private.', { ...insta, kind: null, failureCode: 'private' }],
  ['This page was deleted or moved.', { failureCode: 'not_found' }],
  ['It didn’t open for us.', { failureCode: null }],
])('explains a failure: "%s"', (reason, fields) => {
  expect(sourceFailureWording(testSource(fields)).reason).toBe(reason)
})

test('names a source by its kind', () => {
  expect(sourceReadingLine(testSource({ kind: 'video' }))).toBe('Transcribing the video…')
  expect(sourceReadingLine(testSource())).toBe('Reading the page…')
  expect(sourceFailureWording(testSource({ kind: null })).headline).toBe('Couldn’t read this post')
})

const transcript = testTranscript({ paragraphs: [saidAt(0, 'Hello')] })

test.each<[string, Partial<NoteSource>]>([
  ['The video’s words couldn’t be read.', { kind: 'video' }],
  ['Part of this video couldn’t be read.', { kind: 'video', transcript }],
  ['Some of the pictures couldn’t be read.', { kind: 'carousel', media: [picture, picture] }],
  ['Part of this page couldn’t be read.', {}],
])('says what is missing from a source: “%s”', (line, fields) => {
  expect(sourcePartialLine(testSource({ readStatus: 'partial', ...fields }))).toBe(line)
})

test.each<[string, Partial<NoteSource>]>([
  [
    // The transcript itself says where it stops.
    'only the end of the transcript is missing',
    { kind: 'video', transcript: { ...transcript, complete: false } },
  ],
  [
    'only the end of the summary is missing',
    { summary: { complete: false, gist: null, keyPoints: [] } },
  ],
  ['the whole source was read', { readStatus: 'read' }],
])('shows no line about missing parts if %s', (_case, fields) => {
  expect(sourcePartialLine(testSource({ readStatus: 'partial', ...fields }))).toBeNull()
})
