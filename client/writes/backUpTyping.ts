import { fnv1a } from '@fendles/core/values/fnv1a'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import type { LibraryDatabase } from '../database/port'
import type { WritableLibrary } from './writableLibrary'

// Backs up typed text until it is saved as a library fact, because a page that closes can't wait for the database. A
// backup also contains hashes of the texts that the fact can have if nobody else has changed it: earlier versions of
// the app don't restore backups, so the person may have continued the text there.

type OpenLibrary = Pick<WritableLibrary, 'phase' | 'db'>

/** The text is a JSON object, or null to delete the entry. */
type Entry = { name: string; text: string | null }

/** The last text that was read or saved, the one being saved, and one for a save that starts before that has ended. */
const MAX_HASHES = 3

const hashesOfSaved = new WeakMap<LibraryDatabase, Map<string, readonly number[]>>()
const hashesOf = (db: LibraryDatabase, name: string) => hashesOfSaved.get(db)?.get(name) ?? []

/** Call this when a text was read, and before it is saved. */
export function rememberSaved(db: LibraryDatabase, name: string, text: string | null): void {
  const all = hashesOfSaved.get(db) ?? new Map<string, readonly number[]>()
  const hash = fnv1a(text ?? '')
  // While saving fails, the same text is tried again and again, and must not push out the text that is still stored.
  const others = hashesOf(db, name).filter((other) => other !== hash)
  const hashes = [...others, hash].slice(-MAX_HASHES)
  hashesOfSaved.set(db, all.set(name, hashes))
}

/** Whether this page has saved the entry, so that nothing has to be restored. */
export const isEntryOfPage = (db: LibraryDatabase, name: string) => hashesOf(db, name).length > 0

export function isSaved({ db }: Pick<OpenLibrary, 'db'>, { name, text }: Entry): boolean {
  const isLatest = hashesOf(db, name).at(-1) === fnv1a(text ?? '')
  return isLatest && db.typingBackup.get(name) === undefined
}

/** Call this on each change, with the text that the entry should get. */
export function backUpTyping(library: OpenLibrary, { name, text }: Entry): void {
  // Another window may have the library open now. A backup from this one would replace newer text there.
  if (library.phase !== 'ready') return
  // Earlier versions of the app restore the text as it is, and ignore the additional field.
  const start = text === null ? '{' : `${text.slice(0, -1)},`
  const hashes = hashesOf(library.db, name).join()
  library.db.typingBackup.set(name, `${start}"basedOn":[${hashes}]}`)
}

/** Call this once everything typed is saved. */
export function deleteBackup(library: OpenLibrary, name: string): void {
  if (library.phase === 'ready') library.db.typingBackup.delete(name)
}

/** Backs up the text while `save` runs. */
export async function saveWithBackup(
  library: OpenLibrary,
  entry: Entry,
  save: () => Promise<void>,
): Promise<void> {
  backUpTyping(library, entry)
  await saveAndDeleteBackup(library, entry, save)
}

/** Deletes the entry's backup after `save`. If newer text is typed in the meantime, that backup stays. */
export async function saveAndDeleteBackup(
  library: OpenLibrary,
  { name, text }: Entry,
  save: () => Promise<void>,
): Promise<void> {
  const { typingBackup } = library.db
  const backup = typingBackup.get(name)
  rememberSaved(library.db, name, text)
  await save()
  if (typingBackup.get(name) === backup) deleteBackup(library, name)
}

const backupSchema = z.looseObject({ basedOn: z.array(z.number()) })

export type TypedEntry = {
  /** Null if the person deleted the text. */
  text: string | null
  /** Whether only the page that typed this can have saved the given text. */
  isBasedOn(saved: string): boolean
}

/** Backups of earlier versions of the app contain only the text. */
export function parseBackup(backup: string): TypedEntry {
  const parsed = backupSchema.safeParse(parsedJson(backup)).data
  if (!parsed) return { text: backup, isBasedOn: () => false }
  const { basedOn, ...entry } = parsed
  return {
    text: Object.keys(entry).length === 0 ? null : JSON.stringify(entry),
    isBasedOn: (saved) => basedOn.includes(fnv1a(saved)),
  }
}
