/*
 * Asks the model for the keywords that a note's things lack and writes the answers into the empty
 * fields. The job's subject is the note; each of its linked things is checked in turn, with at
 * most one question per thing. A hash in asked_things records what the model was asked about, so
 * running the job again asks only about things that have changed or whose question failed. Rows
 * are read again after the model's answer, because they may have changed during the wait.
 */
import { isoNow } from '@fendles/core/dates/rowTime'
import { sha256Hex } from '@fendles/core/ids/digests'
import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type Ai, ProviderUnavailableError } from '../ai/ai'
import type { ForPerson } from '../ai/openProvider'
import type { Job } from '../jobs/jobs'
import type { Thing } from '../operations/thingOf'
import { isAiAllowed } from '../people/personSettings'
import { sourceText } from '../sources/sourceRows'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { asked_things } from '../storage/serverTables'
import { askForKeywords, fieldsOf, isKindWithKeywords } from './askForKeywords'
import { type Details, detailsOf, writeDetails } from './thingDetails'

/** Adds missing keywords to the things of a note, so that lists can be filtered by keyword. */
export async function findKeywords(
  { db, ai }: { db: Database; ai: ForPerson<Ai> | null },
  { account, subject }: Job,
  stopped: AbortSignal,
): Promise<void> {
  if (!ai) return
  const rows = accountRows(db, account)
  const noteId = idFrom<NoteId>(subject)
  // A note that doesn't exist gives undefined, which also differs from null, so the check below
  // skips it as well as a deleted one.
  const note = rows.find(notes, noteId)
  // Skips imported notes, because a large import would need thousands of requests to the model.
  if (note?.deleted_at !== null || note.source === 'import') return
  for (const link of rows.where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)) {
    const thing = rows.find(things, link.entity_id)
    if (thing?.deleted_at !== null || !isKindWithKeywords(thing.kind)) continue
    // The fields to fill are kept out of "others" and so out of the hash. Filling them in
    // therefore doesn't lead to another question.
    const { missing, others } = readDetails(thing, fieldsOf(thing.kind))
    if (missing.length === 0) continue
    // The hash leaves out the note's text. Otherwise the model would be asked again after every edit.
    const description = JSON.stringify([thing.name, others])
    const textHash = sha256Hex(description)
    // Also stops things for which the model found nothing: their fields are still missing, but the
    // hash matches.
    if (rows.find(asked_things, thing.id)?.text_hash === textHash) continue
    // Checked for each thing, because permission may be withdrawn while an earlier answer is
    // awaited.
    if (!isAiAllowed(db, account)) return
    try {
      const { kind, name } = thing
      const page = link.found_in === 'source' ? sourceText(rows, noteId) : null
      const text = `${description}\n${page ?? note.content}`
      const found = await askForKeywords(ai(account), { kind, name, text }, stopped)
      // Keywords and hash are saved together. A hash without its keywords would keep the thing
      // from being asked about again.
      transaction(db, () => {
        fillGaps(rows, thing.id, found)
        rows.save(asked_things, { id: thing.id, text_hash: textHash })
      })
    } catch (error) {
      // A stopped job must end here rather than go on to the next thing. An unavailable provider
      // ends it too, while any other error costs only this thing, which has no new hash and is
      // asked about next time.
      stopped.throwIfAborted()
      if (error instanceof ProviderUnavailableError) throw error
      console.error('Could not find keywords for a saved thing.', String(error))
    }
  }
}

/**
 * Only undefined counts as missing. For the fields dietary, cuisine and mealType, a recipe with
 * cuisine "Thai" and an empty dietary list lacks just mealType.
 */
function readDetails(thing: Thing, fields: readonly string[]) {
  const { attributes } = detailsOf(thing)
  const others = Object.entries(attributes).filter(([name]) => !fields.includes(name))
  return {
    missing: fields.filter((name) => attributes[name] === undefined),
    others: Object.fromEntries(others),
  }
}

/** Fills only empty fields, because the person may have entered something in the meantime. */
function fillGaps(rows: AccountRows, id: ThingId, found: Details): void {
  const thing = rows.find(things, id)
  if (thing?.deleted_at !== null) return
  // Looks only at the fields in the answer, so a field that the model left out isn't written.
  const { missing } = readDetails(thing, Object.keys(found))
  const gaps = missing.map((name) => [name, found[name]])
  writeDetails({ rows, now: isoNow() }, thing, Object.fromEntries(gaps), 'model')
}
