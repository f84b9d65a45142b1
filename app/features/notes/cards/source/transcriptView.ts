import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { UNSPACED_SCRIPTS } from '@fendles/core/values/unspacedScripts'
import type { SourceTranscript } from '@fendles/core/wire/noteSource'
import { formatClock } from '@fendles/core/wording/formatClock'
import { languageName } from './languageName'

type TranscriptChoices = {
  isTranslated: boolean
  showsAll: boolean
  openChapters: ReadonlySet<number>
}

export const INITIAL_TRANSCRIPT_CHOICES: TranscriptChoices = {
  isTranslated: false,
  showsAll: false,
  openChapters: new Set(),
}

export type Chapter = { index: number; title: string; startSec: number }

export type TranscriptBlock =
  | { kind: 'heading' | 'closedChapter'; key: string; chapter: Chapter }
  | {
      kind: 'paragraph'
      key: string
      text: string
      startSec: number | null
      /** Only set where the speaker changes or a chapter begins. */
      speaker: string | null
    }

export type TranscriptView = {
  blocks: TranscriptBlock[]
  /** The label of the button that changes the language. Null if there is no translation. */
  languageSwitch: string | null
  /** For an incomplete transcript: "The transcript stops at 12:30." */
  stopsLine: string | null
  isFolded: boolean
}

/** Longer transcripts show only their first chapter, or their beginning, until the person asks for more. */
const LONG_TRANSCRIPT_WORDS = 1500

const UNSPACED_LETTER = new RegExp(`[${UNSPACED_SCRIPTS}]`, 'gu')

export function transcriptView(
  transcript: SourceTranscript,
  { isTranslated, showsAll, openChapters }: TranscriptChoices,
): TranscriptView | null {
  const rows = readRows(transcript)
  const stopsLine = transcriptStopsLine(transcript)
  if (rows.length === 0 && stopsLine === null) return null

  const translation = translationOf(transcript)
  const speakers = speakerNames(transcript, rows)
  const isLong =
    !showsAll && rows.reduce((words, row) => words + wordCount(row.text), 0) > LONG_TRANSCRIPT_WORDS
  const chapters = new Set(rows.flatMap(({ chapter }) => (chapter ? [chapter] : [])))
  const [firstChapter] = chapters
  const hidesChapters = isLong && chapters.size > 1
  const isOpen = (chapter: Chapter | null) =>
    !hidesChapters || !chapter || chapter === firstChapter || openChapters.has(chapter.index)

  const blocks: TranscriptBlock[] = []
  let isFolded = false
  let chapter: Chapter | null = null
  let speakerId: string | null = null
  let shownWords = 0
  for (const row of rows) {
    if (row.chapter && row.chapter !== chapter) {
      chapter = row.chapter
      speakerId = null
      const kind = isOpen(chapter) ? 'heading' : 'closedChapter'
      if (kind === 'closedChapter') isFolded = true
      blocks.push({ kind, key: `chapter ${chapter.index} at ${row.index}`, chapter })
    }
    if (!isOpen(row.chapter)) continue
    if (isLong && !hidesChapters && shownWords >= LONG_TRANSCRIPT_WORDS) {
      isFolded = true
      break
    }
    const isNewSpeaker = speakers.size > 1 && row.speakerId !== null && row.speakerId !== speakerId
    blocks.push({
      kind: 'paragraph',
      key: `paragraph ${row.index}`,
      text: (isTranslated && translation?.[row.index]) || row.text,
      startSec: row.startSec,
      speaker: (isNewSpeaker && speakers.get(row.speakerId ?? '')) || null,
    })
    speakerId = row.speakerId ?? speakerId
    shownWords += wordCount(row.text)
  }
  const languageSwitch = translation && languageSwitchWording(transcript, isTranslated)
  return { blocks, languageSwitch, stopsLine, isFolded }
}

export function chapterList({ chapters }: SourceTranscript): Chapter[] {
  return chapters
    .map(({ title, startSec }, index) => ({ index, title: collapseWhitespace(title), startSec }))
    .filter(({ title, startSec }) => title !== '' && startSec >= 0)
    .sort((one, other) => one.startSec - other.startSec)
}

type Row = {
  index: number
  text: string
  startSec: number | null
  speakerId: string | null
  chapter: Chapter | null
}

function readRows(transcript: SourceTranscript): Row[] {
  const chapters = chapterList(transcript)
  const rows: Row[] = []
  let chapter: Chapter | null = null
  for (const [index, paragraph] of transcript.paragraphs.entries()) {
    const text = paragraph.text.trim()
    if (text === '') continue
    const { startSec, chapterIndex } = paragraph
    const named = chapters.find((each) => each.index === chapterIndex)
    if (named) chapter = named
    else if (startSec !== null) {
      chapter = chapters.findLast((each) => each.startSec <= startSec) ?? null
    }
    rows.push({ index, text, startSec, speakerId: paragraph.speakerId?.trim() || null, chapter })
  }
  return rows
}

function speakerNames({ speakers }: SourceTranscript, rows: readonly Row[]): Map<string, string> {
  const heard = new Set(rows.map(({ speakerId }) => speakerId))
  const names = new Map(speakers.map(({ id, name }) => [id, collapseWhitespace(name ?? '')]))
  const ids = new Set([...names.keys(), ...heard].filter((id) => id !== null))
  const numbered = [...ids].map(
    (id, index) => [id, names.get(id) || `Speaker ${index + 1}`] as const,
  )
  return new Map(numbered.filter(([id]) => heard.has(id)))
}

/** Null if the number of paragraphs differs from the original. */
function translationOf({ translation, paragraphs }: SourceTranscript): string[] | null {
  const isUsable = paragraphs.length > 0 && translation?.paragraphs.length === paragraphs.length
  return isUsable ? translation.paragraphs.map(({ text }) => text.trim()) : null
}

function languageSwitchWording({ translation }: SourceTranscript, isTranslated: boolean): string {
  if (isTranslated) return 'Show original'
  const language = languageName(translation?.language ?? null)
  return language === null ? 'Show translation' : `Show in ${language}`
}

function transcriptStopsLine({ complete, stopsAtSec }: SourceTranscript): string | null {
  if (complete) return null
  const where = stopsAtSec === null ? 'here' : `at ${formatClock(stopsAtSec)}`
  return `The transcript stops ${where}.`
}

/** In scripts without spaces, two letters are about a word. */
function wordCount(text: string): number {
  const letters = text.match(UNSPACED_LETTER)?.length ?? 0
  return text.trim().split(/\s+/).length + letters / 2
}
