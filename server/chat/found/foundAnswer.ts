import type { NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { Inline } from '@fendles/core/note-text/document'
import { lineText } from '@fendles/core/note-text/lineText'
import { textNodes } from '@fendles/core/note-text/textNodes'
import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import { isSameTitle, titleBeginsWith } from '@fendles/core/note-titles/titleRepeatsFirstSentence'
import { foundFileLabel } from '@fendles/core/search/foundFile'
import { citationTag } from '@fendles/core/wire/chat'
import type { FoundFile } from '@fendles/core/wire/search'
import { count } from '@fendles/core/wording/count'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { wordList } from '@fendles/core/wording/wordList'
import type { Turn } from '../turns'
import type { Agenda } from './agenda'
import { escapeNoteText, escapePlainText } from './escapeNoteText'
import type { AskedFendle } from './findAskedFendle'
import {
  citationOf,
  citationsOfNotes,
  type FoundNote,
  type FoundNotes,
  notesFrom,
} from './foundNotes'
import { seesOthersNotes } from './seesOthersNotes'

const MAX_NAMED = 10

export const NOT_SEARCHED = 'I can’t search your calendar or shopping list.'

const ONLY_OWN_NOTES = 'I didn’t look in notes that others share with you.'

const STILL_READING = 'I’m still reading your notes, so there may be more. Ask again in a moment.'

export function sayFoundNotes(
  { tell, rows }: Pick<Turn, 'tell' | 'rows'>,
  { notes: all, unsaid, isAllRead }: FoundNotes,
): void {
  const notes = all.filter(({ onFendle }) => onFendle === undefined)
  const onFendles = all.filter(({ onFendle }) => onFendle !== undefined)
  tell({ type: 'citations', citations: [...notes, ...onFendles].map(citationOf) })
  const paragraphs = [
    isAllRead && unsaid.length > 0 && `None of your own notes says ${quotedList(unsaid)}.`,
    notes.length > 0 && introOf({ notes, unsaid, isAllRead }),
    notes.map(lineOf).join('\n'),
    onFendles.length > 0 && fendleIntro(onFendles, { isFirst: notes.length === 0 }),
    onFendles.map(lineOf).join('\n'),
    isAllRead && all.length === 0 && unsaid.length === 0 && 'I found no note about this.',
    isAllRead && (all.length === 0 || unsaid.length > 0) && NOT_SEARCHED,
    seesOthersNotes(rows) && ONLY_OWN_NOTES,
    !isAllRead && STILL_READING,
  ]
  tell({ type: 'delta', text: paragraphs.filter(Boolean).join('\n\n') })
}

export function sayNotesOn(
  turn: Turn,
  { name, noteIds }: Pick<AskedFendle, 'name' | 'noteIds'>,
): void {
  const fendle = escapePlainText(name)
  sayNewest(turn, noteIds, { which: `on ${fendle}`, more: `${fendle} has` })
  if (seesOthersNotes(turn.rows)) turn.tell({ type: 'delta', text: `\n\n${ONLY_OWN_NOTES}` })
}

export function sayNotesSaved(turn: Turn, noteIds: readonly NoteId[], period: string): void {
  const when = escapePlainText(period)
  if (noteIds.length === 0) {
    turn.tell({ type: 'delta', text: `I found no note that you saved ${when}.` })
  } else sayNewest(turn, noteIds, { which: `that you saved ${when}`, more: 'There are' })
}

export function sayAgenda({ rows, tell }: Turn, { heading, tasks, events }: Agenda): void {
  const noteIds = [...new Set(tasks.map(({ noteId }) => noteId))]
  tell({ type: 'citations', citations: citationsOfNotes(rows, noteIds) })
  const lines = [
    ...tasks.map(({ text, noteId }) => `- ${escapePlainText(text)} ${citationTag(noteId)}`),
    ...events.map((event) => `- ${escapePlainText(event)}`),
  ]
  tell({
    type: 'delta',
    text: [`${heading}${lines.length > 0 ? ':\n' : '.'}`, ...lines].join('\n'),
  })
}

function sayNewest(
  { rows, tell }: Turn,
  noteIds: readonly NoteId[],
  { which, more }: { which: string; more: string },
): void {
  const notes = notesFrom(rows, noteIds.slice(0, MAX_NAMED))
  const left = noteIds.length - notes.length
  tell({ type: 'citations', citations: notes.map(citationOf) })
  const paragraphs = [
    `I found ${notes.length === 1 ? 'this note' : 'these notes'} ${which}:`,
    notes.map(lineOf).join('\n'),
    left > 0 && `${more} ${count(left, 'more note')}.`,
  ]
  tell({ type: 'delta', text: paragraphs.filter(Boolean).join('\n\n') })
}

function introOf({ notes, unsaid, isAllRead }: FoundNotes): string {
  const found = notes.length === 1 ? 'this note' : 'these notes'
  return unsaid.length > 0 && isAllRead
    ? `Searching for the other words, I found ${found}:`
    : `I found ${found}:`
}

/** These notes say none of the words. Only the names of their fendles match. */
function fendleIntro(notes: readonly FoundNote[], { isFirst }: { isFirst: boolean }): string {
  const names = new Set(notes.map(({ onFendle = '' }) => escapePlainText(onFendle)))
  const fendles = wordList([...names])
  return isFirst ? `I found this on ${fendles}:` : `On ${fendles}, you also have:`
}

function lineOf({ id, title, snippet, file }: FoundNote): string {
  return noteLine({ id, title: title ?? '', text: snippet, file })
}

type NoteLine = {
  id: NoteId
  title: string
  /** Without formatting */
  text: string
  file?: FoundFile
}

export function noteLine({ id, title, text, file }: NoteLine): string {
  const inFile = file && foundFileLabel(file, title)
  // A note without a title is named by its first paragraph, which can be long.
  const heading = clipTitle(collapseWhitespace(title))
  const name = inFile ? `${heading}${SEPARATOR}${inFile}` : heading
  const [short = '', long = ''] = [text, name].sort((a, b) => a.length - b.length)
  // Shows only the text if the title repeats it, even if one of them is cut off.
  const isSame =
    short === '' || (!inFile && (isSameTitle(short, long) || titleBeginsWith(long, short)))
  const line: Inline[] = isSame
    ? textNodes(text || name)
    : [{ type: 'strong', children: textNodes(name) }, ...textNodes(`: ${text}`)]
  return `- ${lineText(line)} ${citationTag(id)}`
}

function quotedList(words: readonly string[]): string {
  return words.map((word) => `“${escapeNoteText(word)}”`).join(' or ')
}
