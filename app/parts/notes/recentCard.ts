import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { capturedToken } from '@fendles/core/dates/dayWording'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type PreviewLine, previewLines } from '@fendles/core/note-text/previewLines'
import { resolveDisplayTitle } from '@fendles/core/note-titles/displayTitle'
import { isSameTitle } from '@fendles/core/note-titles/titleRepeatsFirstSentence'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { factLine } from '@fendles/core/wording/factLine'
import { spoken } from '@fendles/core/wording/spoken'
import { type Kind, kindPigments } from '@fendles/design/kinds'
import { type NoteProgress, noteProgressWording } from './progress/noteProgress'

export type RecentCard = {
  noteId: NoteId
  title: string
  preview: PreviewLine[]
  /** The note's date and fendle. */
  meta: string
  guessMark: string | null
  marks: MarkRow | null
}

export type MarkRow = {
  marks: { name: Kind; count: number | null }[]
  overflow: { hidden: number } | null
}

const MAX_MARKS = 3
const MARKED_KINDS = (Object.keys(kindPigments) as Kind[]).filter((kind) => kind !== 'task')

export function recentCardView(note: RecentNote, now: Date, zone: string): RecentCard {
  const { text, secondary } = resolveDisplayTitle(note)
  return {
    noteId: note.id,
    title: text,
    preview: secondary === null ? [] : linesAfter(text, previewLines(note.content)),
    meta: recentCardMeta(note, now, zone),
    ...recentCardMarks(note),
  }
}

export function recentCardMarks({
  isGuess,
  kinds,
  openTasks,
}: RecentNote): Pick<RecentCard, 'guessMark' | 'marks'> {
  return {
    guessMark: isGuess === 1 ? 'Best guess' : null,
    marks: chooseNoteMarks({ kinds: kinds?.split(',') ?? [], openTasks }),
  }
}

/** A short description for screen readers, not everything on the card. */
export function spokenCard(
  { title, preview, meta, guessMark }: RecentCard,
  progress: NoteProgress | null,
) {
  const state = progress ? noteProgressWording(progress) : guessMark
  return spoken([title, preview[0]?.text, meta, state])
}

function linesAfter(title: string, lines: PreviewLine[]): PreviewLine[] {
  const first = lines[0]?.text
  const isTitle = first !== undefined && (first === title || isSameTitle(title, first))
  return isTitle ? lines.slice(1) : lines
}

type Filed = Pick<RecentNote, 'createdAt' | 'fendleName'>

export function recentCardMeta({ createdAt, fendleName }: Filed, now: Date, zone: string): string {
  return factLine([startWithCapital(capturedToken(createdAt, now, zone) ?? ''), fendleName]) ?? ''
}

type Found = { kinds: readonly string[]; openTasks: number }

export function chooseNoteMarks({ kinds, openTasks }: Found): MarkRow | null {
  const tasks = openTasks > 0 ? [{ name: 'task' as const, count: openTasks }] : []
  const things = MARKED_KINDS.filter((kind) => kinds.includes(kind))
  const marks = [...tasks, ...things.map((name) => ({ name, count: null }))]
  if (marks.length === 0) return null
  const hidden = marks.length - MAX_MARKS
  return { marks: marks.slice(0, MAX_MARKS), overflow: hidden > 0 ? { hidden } : null }
}
