import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { cutText } from '@fendles/core/values/cutText'
import type { ServerContext } from '../../context'
import { stemmedWords } from '../../filing/noteStems'
import { nextTurn } from '../../jobs/nextTurn'
import { noteTitle } from '../../notes/noteTitle'
import { textsOfNote } from '../../search/noteTexts'
import { mayBegin } from '../../search/synonyms'
import type { AccountRows } from '../../storage/accountRows'
import type { TellingWord } from './tellingWords'

const MAX_LINES = 6
const MAX_LINE_LENGTH = 400
/** Some texts have no line breaks at all. */
const READ_OF_LINE = 10_000
const SLICE_MS = 5

type RatedLine = { line: string; place: number; said: TellingWord[] }

/** Each line that has words, with those of the question that it says. Books take long, so others get their turn in between. */
export async function rateLines(text: string, words: readonly TellingWord[]): Promise<RatedLine[]> {
  const rated: RatedLine[] = []
  let end = performance.now() + SLICE_MS
  for (const [place, line] of text.split('\n').entries()) {
    if (/[\p{L}\p{N}]/u.test(line)) rated.push({ line, place, said: wordsSaid(line, words) })
    if (performance.now() < end) continue
    await nextTurn()
    end = performance.now() + SLICE_MS
  }
  return rated
}

/** The lines of a text that say most of the words, its first ones when none says any; and all it says. */
export async function linesAbout(
  text: string,
  words: readonly TellingWord[],
): Promise<{ lines: string[]; said: Set<TellingWord> }> {
  const rated = await rateLines(text, words)
  const most = rated.reduce((so, { said }) => Math.max(so, said.length), 0)
  const lines = rated
    .filter(({ said }) => said.length === most)
    .slice(0, MAX_LINES)
    .map(({ line }) => cutText(line.trim(), MAX_LINE_LENGTH))
  return { lines, said: new Set(rated.flatMap(({ said }) => said)) }
}

export function wordsSaid(line: string, words: readonly TellingWord[]): TellingWord[] {
  if (words.length === 0) return []
  const stems = new Set([...stemmedWords(cutText(line, READ_OF_LINE))].map(({ stem }) => stem))
  return words.filter(
    ({ stem, synonyms }) =>
      stems.has(stem) ||
      synonyms.some((synonym) => stems.has(synonym)) ||
      (mayBegin(stem) && [...stems].some((one) => one.startsWith(stem))),
  )
}

/** All that one of the account's own notes says, with its page, files and recordings. */
export function wholeNote({ files }: ServerContext, rows: AccountRows, id: NoteId) {
  const note = rows.find(notes, id)
  if (note?.deleted_at !== null) return null
  const title = noteTitle(rows, note)
  const text = textsOfNote(rows, files, note)
    .filter(({ matchedIn }) => matchedIn !== 'title')
    .map((one) => one.text)
    .filter(Boolean)
    .join('\n')
  return { id, title, text, createdAt: note.created_at }
}
