import { type NoteSource, noteSourceSchema } from '@fendles/core/wire/noteSource'

export function testSource(fields: Partial<NoteSource> = {}): NoteSource {
  const row = { kind: 'article', platform: 'web', url: 'https://www.example.org/soup' }
  return { ...noteSourceSchema.parse({ ...row, failureCode: null, updatedAt: '' }), ...fields }
}

export function testTranscript(
  fields: Partial<NonNullable<NoteSource['transcript']>>,
): NonNullable<NoteSource['transcript']> {
  return {
    from: 'captions',
    speakers: [],
    chapters: [],
    paragraphs: [],
    complete: true,
    stopsAtSec: null,
    translation: null,
    ...fields,
  }
}

export function saidAt(startSec: number | null, text: string, speakerId: string | null = null) {
  return { text, startSec, speakerId, chapterIndex: null }
}
