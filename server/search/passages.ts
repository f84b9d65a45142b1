import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { addToGroup } from '@fendles/core/values/addToGroup'
import { splitText } from '@fendles/core/values/splitText'
import type { Embeddings } from '../ai/embeddings'
import type { StoredFiles } from '../files/storedFiles'
import type { Job } from '../jobs/jobs'
import { nextTurn } from '../jobs/nextTurn'
import { isAiAllowed } from '../people/personSettings'
import { accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { type NoteText, shortestFirst, textsOfNote } from './noteTexts'

const MAX_PASSAGE_LENGTH = 800
const MAX_PASSAGES = 40
/** How many passages are compared before other requests get a turn. */
const COMPARED_AT_ONCE = 2000
/** Passages with a lower similarity are unrelated to the query. */
const MIN_SIMILARITY = 0.3

export type Passage = Pick<NoteText, 'matchedIn'> & { text: string }

/** Splits notes into passages and stores an embedding vector for each. */
export function createPassages(db: Database, files: StoredFiles, { model, embedFor }: Embeddings) {
  db.exec(TABLE_SQL)
  const forget = db.prepare(Sql`DELETE FROM note_passages WHERE account = ? AND note = ?`)
  const add = db.prepare(Sql`INSERT INTO note_passages VALUES (?, ?, ?, ?, ?, ?, ?)`)
  const nextBatch = db.prepare(Sql`SELECT note, number, vector FROM note_passages
    WHERE account = ? AND model = ? AND (note, number) > (?, ?)
    ORDER BY note, number LIMIT ${COMPARED_AT_ONCE}`)
  const findPassage = db.prepare(Sql`SELECT place AS matchedIn, text FROM note_passages
    WHERE account = ? AND note = ? AND number = ?`)

  return {
    /** Notes for which the current model has no vectors yet. */
    unread(account: AccountId): string[] {
      const unread = db.prepare(Sql`SELECT id FROM items WHERE account = ? AND deleted_at IS NULL
        AND id NOT IN (SELECT note FROM note_passages WHERE account = ? AND model = ?)`)
      return unread.all(account, account, model).map(({ id }) => String(id))
    },

    async read({ account, subject: id }: Job, stopped: AbortSignal): Promise<void> {
      const rows = accountRows(db, account)
      const readableNote = () => {
        const note = rows.find(notes, id)
        return note?.deleted_at === null && isAiAllowed(db, account) ? note : null
      }
      const note = readableNote()
      const noteTexts = note ? textsOfNote(rows, files, note) : []
      const passages = [...passagesOf(shortestFirst(noteTexts)).take(MAX_PASSAGES)]
      // Most passages don't say what the note is about, but its title does.
      const texts = passages.map(({ matchedIn, text }) =>
        note?.title && matchedIn !== 'title' ? `${note.title}\n${text}` : text,
      )
      const vectors = texts.length > 0 ? await embedFor(account)(texts, stopped) : []
      transaction(db, () => {
        forget.run(account, id)
        // The note or the whole account may have been deleted while the model was answering.
        if (!readableNote()) return
        for (const [number, { matchedIn, text }] of passages.entries()) {
          const { buffer } = vectors[number] ?? new Float32Array()
          add.run(account, id, number, model, matchedIn, text, new Uint8Array(buffer))
        }
      })
    },

    /** Notes with a meaning similar to the query, each with the number of its closest passage. */
    async search(account: AccountId, query: string, stopped: AbortSignal) {
      const [queryVector = new Float32Array()] = await embedFor(account)([query], stopped)
      const similarities = new Map<NoteId, number[]>()
      let batch = nextBatch.all(account, model, '', 0)
      while (batch.length > 0) {
        for (const { note, vector } of batch) {
          const id = idFrom<NoteId>(String(note))
          addToGroup(similarities, id, similarity(queryVector, vector as Uint8Array))
        }
        const last = batch.at(-1)
        await nextTurn()
        batch = nextBatch.all(account, model, last?.note ?? '', last?.number ?? 0)
      }
      const deviation = standardDeviation([...similarities.values()].flat())
      return [...similarities].flatMap(([id, ofNote]) => {
        const closest = Math.max(...ofNote)
        if (closest < MIN_SIMILARITY) return []
        // One of many passages is always a little similar, so long notes would otherwise come first for almost every
        // query. This is about how far the best of so many random values is above their average.
        const byChance = deviation * Math.sqrt(2 * Math.log(ofNote.length))
        return { id, score: closest - byChance, passage: ofNote.indexOf(closest) }
      })
    },

    find: (account: AccountId, note: string, number: number) =>
      findPassage.get(account, note, number) as Passage | undefined,
  }
}

function standardDeviation(values: readonly number[]): number {
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length
  return Math.sqrt(values.reduce((sum, value) => sum + (value - mean) ** 2, 0) / values.length)
}

function similarity(queryVector: Float32Array, bytes: Uint8Array): number {
  // Copied, because a Float32Array must start at a multiple of four bytes.
  const vector = new Float32Array(bytes.slice().buffer)
  let sum = 0
  for (let index = 0; index < queryVector.length; index++) {
    sum += (queryVector[index] ?? 0) * (vector[index] ?? 0)
  }
  return sum
}

/**
 * Splits texts into passages of whole lines. A line that is too long for one passage is split, because a transcript is
 * often a single line.
 */
function* passagesOf(texts: readonly NoteText[]): Generator<Passage> {
  let passage = ''
  for (const [index, { matchedIn, text, held }] of texts.entries()) {
    for (const whole of text.split('\n')) {
      for (const line of splitText(whole, MAX_PASSAGE_LENGTH)) {
        if (passage.length + line.length > MAX_PASSAGE_LENGTH) {
          if (passage.trim() !== '') yield { matchedIn, text: passage }
          passage = ''
        }
        passage += `${line}\n`
      }
    }
    // Files can share a passage, because many pictures contain only a few words.
    if (held?.file && texts[index + 1]?.held?.name === held.name) continue
    if (passage.trim() !== '') yield { matchedIn, text: passage }
    passage = ''
  }
}

const TABLE_SQL = Sql`CREATE TABLE IF NOT EXISTS note_passages (
  account TEXT NOT NULL, note TEXT NOT NULL, number INTEGER NOT NULL, model TEXT NOT NULL,
  place TEXT NOT NULL, text TEXT NOT NULL, vector BLOB NOT NULL, PRIMARY KEY (account, note, number)
) STRICT;
CREATE TRIGGER IF NOT EXISTS note_passages_of_purged AFTER DELETE ON items BEGIN
  DELETE FROM note_passages WHERE account = OLD.account AND note = OLD.id;
END`
