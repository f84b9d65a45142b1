import { expect, test } from 'vitest'
import { saidAt, testTranscript } from './testSource'
import {
  chapterList,
  INITIAL_TRANSCRIPT_CHOICES,
  type TranscriptView,
  transcriptView,
} from './transcriptView'

const words = (count: number) => Array.from({ length: count }, () => 'word').join(' ')
const chapters = [
  { title: 'Later', startSec: 100 },
  { title: ' ', startSec: 5 },
  { title: 'Before', startSec: 0 },
]

/** Marks open chapters with "# " and closed ones with "> ". */
function shown(view: TranscriptView | null): string[] | undefined {
  return view?.blocks.map((block) => {
    if (block.kind !== 'paragraph') {
      return `${block.kind === 'heading' ? '#' : '>'} ${block.chapter.title}`
    }
    const speaker = block.speaker ? `${block.speaker}: ` : ''
    return speaker + block.text.slice(0, 12)
  })
}

test.each([
  ['English', words],
  ['Japanese', (count: number) => '言葉'.repeat(count)],
])('shortens a long transcript in %s after the paragraph that exceeds the limit', (_, say) => {
  const paragraphs = [900, 700, 100].map((length, index) => saidAt(index, say(length)))
  const transcript = testTranscript({ paragraphs })
  const view = transcriptView(transcript, INITIAL_TRANSCRIPT_CHOICES)
  expect([view?.blocks.length, view?.isFolded]).toEqual([2, true])
  const whole = transcriptView(transcript, { ...INITIAL_TRANSCRIPT_CHOICES, showsAll: true })
  expect([whole?.blocks.length, whole?.isFolded]).toEqual([3, false])
})

test('shows the first chapter of a long transcript, and others when they are opened', () => {
  const paragraphs = [saidAt(1, words(1600)), saidAt(120, 'And then'), saidAt(null, 'the end')]
  const transcript = testTranscript({ chapters, paragraphs })
  expect(chapterList(transcript).map(({ title }) => title)).toEqual(['Before', 'Later'])
  const first = transcriptView(transcript, INITIAL_TRANSCRIPT_CHOICES)
  expect(shown(first)).toEqual(['# Before', 'word word wo', '> Later'])
  expect(first?.isFolded).toBe(true)
  const open = transcriptView(transcript, {
    ...INITIAL_TRANSCRIPT_CHOICES,
    openChapters: new Set([0]),
  })
  expect(shown(open)).toEqual(['# Before', 'word word wo', '# Later', 'And then', 'the end'])
})

test('names speakers where they begin to speak, if there are several', () => {
  const speakers = [
    { id: 'silent', name: 'Nobody' },
    { id: 'a', name: ' ' },
    { id: 'b', name: 'Ben' },
  ]
  const paragraphs = [
    saidAt(0, 'One', 'a'),
    saidAt(1, 'Two', 'a'),
    saidAt(2, 'Three', 'b'),
    saidAt(3, ' '),
    saidAt(4, 'Four'),
    saidAt(5, 'Five', 'b'),
    saidAt(120, 'Six', 'b'),
  ]
  const view = transcriptView(
    testTranscript({ speakers, chapters, paragraphs }),
    INITIAL_TRANSCRIPT_CHOICES,
  )
  const lines = [
    '# Before',
    'Speaker 2: One',
    'Two',
    'Ben: Three',
    'Four',
    'Five',
    '# Later',
    'Ben: Six',
  ]
  expect(shown(view)).toEqual(lines)
  const alone = testTranscript({ speakers, paragraphs: paragraphs.slice(0, 2) })
  expect(shown(transcriptView(alone, INITIAL_TRANSCRIPT_CHOICES))).toEqual(['One', 'Two'])
})

test('offers a translation only if it has as many paragraphs as the transcript', () => {
  const paragraphs = [saidAt(0, 'Guten Tag'), saidAt(1, 'Tschüss')]
  const translation = { language: 'pt-BR', paragraphs: [{ text: 'Bom dia' }, { text: ' ' }] }
  const transcript = testTranscript({ paragraphs, translation })
  expect(transcriptView(transcript, INITIAL_TRANSCRIPT_CHOICES)?.languageSwitch).toBe(
    'Show in Portuguese',
  )
  const translated = transcriptView(transcript, {
    ...INITIAL_TRANSCRIPT_CHOICES,
    isTranslated: true,
  })
  expect(translated?.languageSwitch).toBe('Show original')
  expect(shown(translated)).toEqual(['Bom dia', 'Tschüss'])

  const other = { ...translation, language: 'und' }
  expect(
    transcriptView({ ...transcript, translation: other }, INITIAL_TRANSCRIPT_CHOICES)
      ?.languageSwitch,
  ).toBe('Show translation')
  const tooShort = { ...transcript, translation: { ...other, paragraphs: [{ text: 'Bom dia' }] } }
  expect(transcriptView(tooShort, INITIAL_TRANSCRIPT_CHOICES)?.languageSwitch).toBeNull()
})

test('says where an incomplete transcript ends', () => {
  const cut = testTranscript({ complete: false, stopsAtSec: 65 })
  expect(transcriptView(cut, INITIAL_TRANSCRIPT_CHOICES)).toMatchObject({
    blocks: [],
    stopsLine: 'The transcript stops at 1:05.',
  })
  expect(transcriptView(testTranscript({}), INITIAL_TRANSCRIPT_CHOICES)).toBeNull()
})
