import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { keptTextsOf, keptTextsRead } from '@fendles/client/note-text/keptText'
import { readOnce } from '@fendles/client/reads/makeRead'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'
import { MAIN_OPS_SQL } from '@fendles/client/schema/uploadQueue'
import { convertToNote } from '@fendles/client/writes/checklists/convertToNote'
import { moveTaskToNote } from '@fendles/client/writes/checklists/moveTaskToNote'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { moveFendle } from '@fendles/client/writes/fendles/moveFendle'
import { addFile } from '@fendles/client/writes/files/addFile'
import { deleteFile, restoreFile } from '@fendles/client/writes/files/deleteFile'
import { addToNote } from '@fendles/client/writes/notes/addToNote'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { fileNotes, removeNotesFromFendle } from '@fendles/client/writes/notes/fileNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { acceptMerge, undoMerge } from '@fendles/client/writes/notes/noteMerges'
import type { FendleChange } from '@fendles/client/writes/notes/setNoteFendles'
import { setNotesArchived } from '@fendles/client/writes/notes/setNotesStatus'
import { undoFendleChanges } from '@fendles/client/writes/notes/undoFendleMove'
import {
  moveSharedNote,
  removeMemberNote,
  restoreMemberNote,
} from '@fendles/client/writes/sharing/membersNotes'
import { deleteTask, restoreTask } from '@fendles/client/writes/tasks/deleteTask'
import { completeTask } from '@fendles/client/writes/tasks/taskActions'
import { renameTask } from '@fendles/client/writes/tasks/taskFields'
import { attachmentPath } from '@fendles/core/files/filePaths'
import {
  type AccountId,
  type FendleId,
  type NoteId,
  newId,
  type ThingId,
} from '@fendles/core/ids/recordId'
import { editText } from '@fendles/core/note-document/editText'
import { quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { openTestDevice } from '../testDevice'

export type SharingDevice = Awaited<ReturnType<typeof openSharingDevice>>

type Opening = {
  folder: string
  url: string
  name: string
  person: {
    userId: AccountId
    /** Notes that the person has put on somebody else's fendle, and never files or shares again. */
    filedOnce: Set<NoteId>
    /** Words that were typed into these notes while nobody else could see them. */
    secrets: Set<string>
    /** Suggestions to merge two notes that the person writes later. */
    merges: { id: string; noteIds: [NoteId, NoteId] }[]
    getHeaders(): Promise<Record<string, string>>
  }
}

export type TypedWord = { word: string; noteId: NoteId }

const OWN_NOTES_SQL = Sql`SELECT id FROM items WHERE deleted_at IS NULL`
const DELETED_NOTES_SQL = Sql`SELECT id FROM items WHERE deleted_at IS NOT NULL`
const SHARED_NOTES_SQL = Sql`SELECT id FROM shared_note_copies`
const OPEN_TASKS_SQL = Sql`SELECT id FROM entities
  WHERE kind = 'task' AND state = 'open' AND deleted_at IS NULL`
/** A task that still has its first name. A long name would be cut. */
const NEW_TASK_SQL = Sql`SELECT id, name FROM entities WHERE id IN (${OPEN_TASKS_SQL})
  AND length(name) < 50 ORDER BY random() LIMIT 1`
const FILES_SQL = Sql`SELECT id FROM attachments WHERE deleted_at IS NULL`
const LISTS_SQL = Sql`SELECT id FROM entities AS list WHERE kind = 'task' AND deleted_at IS NULL
  AND parent_entity_id IS NULL AND EXISTS (SELECT 1 FROM entities
    WHERE parent_entity_id = list.id AND deleted_at IS NULL)`
/** Notes that are only in the Inbox and that nobody else can see. */
const PRIVATE_NOTES_SQL = Sql`SELECT id FROM items AS i WHERE deleted_at IS NULL
  AND EXISTS (SELECT 1 FROM item_categories f JOIN categories c ON c.id = f.category_id
    WHERE f.item_id = i.id AND f.deleted_at IS NULL AND c.name = 'Inbox')
  AND NOT EXISTS (SELECT 1 FROM item_categories f LEFT JOIN categories c ON c.id = f.category_id
    WHERE f.item_id = i.id AND f.deleted_at IS NULL AND c.name IS NOT 'Inbox')`
const INBOX_SQL = Sql`SELECT id FROM categories WHERE name = 'Inbox'`
const OWN_FENDLES_SQL = Sql`SELECT id FROM categories WHERE deleted_at IS NULL AND name <> 'Inbox'`
const EDITED_FENDLES_SQL = Sql`SELECT f.fendle_id AS id FROM shared_fendle_copies f
  JOIN shared_fendle_access a ON a.id = f.fendle_id AND a.role = 'editor'`

/** A device on which a person makes random changes to shared notes. */
export async function openSharingDevice({ folder, url, name, person }: Opening) {
  const device = await openTestDevice({ folder, url }, person, name)
  const { db, write, files } = device
  const typed: TypedWord[] = []
  const moves: FendleChange[] = []
  device.connect()

  async function any<Id>(sql: Sql): Promise<Id | null> {
    const found = await db.get<{ id: Id }>(Sql`SELECT id FROM (${sql}) ORDER BY random() LIMIT 1`)
    return found?.id ?? null
  }
  const anyFendle = () => any<FendleId>(Sql`${OWN_FENDLES_SQL} UNION ${EDITED_FENDLES_SQL}`)

  /** Types each word on a new line. False if the note can't be edited now. */
  async function type(noteId: NoteId, words = [`w${newId()}`], lineStart = ''): Promise<boolean> {
    const text = device.openNoteText(noteId)
    // The document can be replaced or become read-only between two words.
    const findBody = () => text.getSnapshot().status.editable && text.doc?.getText('body')
    for (let wait = 0; wait < 20 && !findBody(); wait++) await sleep(50)
    let hasTyped = false
    for (const word of words) {
      const body = findBody()
      if (!body) break
      body.insert(body.length, `\n${lineStart}${word}`)
      typed.push({ word, noteId })
      hasTyped = true
      await sleep(100 * Math.random())
    }
    await text.flushLocal()
    text.close()
    return hasTyped
  }

  /** Ticks the first open checkbox. */
  async function tickInText(noteId: NoteId): Promise<void> {
    const text = device.openNoteText(noteId)
    for (let wait = 0; wait < 20 && !text.getSnapshot().status.editable; wait++) await sleep(50)
    const body = text.getSnapshot().status.editable ? text.doc?.getText('body') : null
    const from = `${body}`.indexOf('[ ]') + 1
    if (body && from > 0) editText(body, [{ from, to: from + 1, insert: 'x' }])
    await text.flushLocal()
    text.close()
  }

  /** False if the word may still be in the note. */
  async function typeAndErase(noteId: NoteId, word: string): Promise<boolean> {
    const text = device.openNoteText(noteId)
    for (let wait = 0; wait < 20 && !text.doc; wait++) await sleep(50)
    text.doc?.getText('body').insert(0, word)
    await sleep(3000 * Math.random())
    const body = text.doc?.getText('body')
    const start = body?.toString().indexOf(word) ?? -1
    if (start >= 0) body?.delete(start, word.length)
    await text.flushLocal()
    text.close()
    return start >= 0
  }

  async function attach(noteId: NoteId, word: string): Promise<void> {
    const picture = { id: newId(), mime: 'image/jpeg' } as const
    const bytes = new TextEncoder().encode(word)
    await files.write(attachmentPath(picture), bytes)
    const about = { kind: 'image', name: word, byteSize: bytes.length, inline: false } as const
    await write(addFile, { ...picture, ...about, noteId })
    typed.push({ word, noteId })
  }

  /** Changes the text as other parts of the app do, not as the editor does. */
  async function add(noteId: NoteId, word: string): Promise<void> {
    await write(addToNote, { noteId, text: word })
    typed.push({ word, noteId })
  }

  async function anyOwnNote(): Promise<NoteId | null> {
    const note = await any<NoteId>(OWN_NOTES_SQL)
    return note && person.filedOnce.has(note) ? null : note
  }

  const readKept = async () => keptTextsOf(await readOnce(db, keptTextsRead(person.userId)))

  /** Takes the ids of operations or of what they change. */
  async function untilSent(ids: readonly string[]): Promise<void> {
    const unsent = Sql`SELECT 1 FROM ${MAIN_OPS_SQL} JOIN json_each(?) ON value IN (op_id, entity_id)`
    while (await db.get(unsent, [JSON.stringify(ids)])) await sleep(100)
  }

  /** Whether this device shows the note as private. */
  async function isPrivate(noteId: NoteId): Promise<boolean> {
    const found = await db.getAll<{ id: NoteId }>(PRIVATE_NOTES_SQL)
    return found.some(({ id }) => id === noteId)
  }

  /** Adds something to a private note. False if it isn't private, or can't be edited now. */
  async function addSecret(noteId: NoteId): Promise<boolean> {
    if (!(await isPrivate(noteId))) return false
    const word = `w${newId()}`
    person.secrets.add(word)
    const chance = Math.random()
    if (chance < 0.5) return type(noteId, [word])
    await (chance < 0.75 ? attach(noteId, word) : add(noteId, word))
    return true
  }

  /** Takes other people's notes off the person's own fendle. Null if this device doesn't have all of them yet. */
  async function takeOffTheirs(
    fendleId: FendleId,
    noteCount: number,
  ): Promise<(() => Promise<void>) | null> {
    const theirs = await db.getAll<{ noteId: NoteId; writerId: AccountId }>(
      Sql`SELECT l.item_id AS noteId, l.owner_id AS writerId FROM shared_fendle_links l
        JOIN shared_note_copies n ON n.id = l.item_id WHERE l.fendle_id = ?`,
      [fendleId],
    )
    if (theirs.length < noteCount) return null
    const takenAt = Date.now()
    for (const { noteId } of theirs) await write(removeMemberNote, { noteId, fendleId })
    return async () => {
      for (const note of theirs) await write(restoreMemberNote, { ...note, fendleId, takenAt })
    }
  }

  /**
   * Puts a new note on somebody else's fendle. Null if this device doesn't know yet that the fendle is shared, or with
   * whom. In that case, the server keeps the note private.
   */
  async function writeFor(fendleId: FendleId): Promise<NoteId | null> {
    const shared = await db.getAll<{ id: FendleId }>(EDITED_FENDLES_SQL)
    if (!shared.some(({ id }) => id === fendleId)) return null
    const id: NoteId = newId()
    person.filedOnce.add(id)
    await write(makeNote, { id, content: `w${newId()}`, fendles: [fendleId] })
    await untilSent([id])
    const wasRefused = Sql`SELECT 1 FROM refused_writes WHERE entity_id = ?`
    return (await db.get(wasRefused, [id])) ? null : id
  }

  /** Merges a private note with one on a fendle, and separates them again. Nobody else may see what is added then. */
  async function mergeForAWhile(): Promise<void> {
    const [to, inbox] = [await anyFendle(), await any<FendleId>(INBOX_SQL)]
    const merge = person.merges.pop()
    if (!to || !inbox || !merge) return
    const privateNote = at(merge.noteIds, Math.random() < 0.5 ? 0 : 1)
    for (const id of merge.noteIds) {
      const word = `w${newId()}`
      person.filedOnce.add(id)
      await write(makeNote, { id, content: word, fendles: [id === privateNote ? inbox : to] })
      typed.push({ word, noteId: id })
    }
    await write(acceptMerge, merge.id)
    await untilSent([merge.id])
    await sleep(3000 * Math.random())
    await write(undoMerge, merge.id)
    await untilSent([merge.id])
    await untilTrue(() => addSecret(privateNote))
  }

  const actions = {
    async write() {
      const fendle = Math.random() < 0.8 ? await anyFendle() : null
      const word = `w${newId()}`
      const { id } = await write(makeNote, { content: word, fendles: fendle ? [fendle] : [] })
      typed.push({ word, noteId: id })
    },
    async typeInOwn() {
      const note = await any<NoteId>(OWN_NOTES_SQL)
      if (note) await type(note)
    },
    async typeInShared() {
      const note = await any<NoteId>(SHARED_NOTES_SQL)
      if (note) await type(note)
    },
    async typeList() {
      const note = await any<NoteId>(Sql`${OWN_NOTES_SQL} UNION ${SHARED_NOTES_SQL}`)
      const words = Array.from({ length: 10 }, () => `w${newId()}`)
      if (note) await type(note, words, '- [ ] ')
    },
    async tick() {
      const task = await any<ThingId>(OPEN_TASKS_SQL)
      if (task) await write(completeTask, task)
    },
    async tickInShared() {
      const note = await any<NoteId>(SHARED_NOTES_SQL)
      if (note) await tickInText(note)
    },
    /** Words that were erased before a note was filed stay private. */
    async eraseAndFile() {
      const to = await anyFendle()
      if (!to) return
      const [id, word]: [NoteId, string] = [newId(), `w${newId()}`]
      person.filedOnce.add(id)
      person.secrets.add(word)
      await write(makeNote, { id, content: `w${newId()}` })
      const isErased = await typeAndErase(id, word)
      if (isErased) await write(fileNotes, { noteIds: [id], to })
    },
    async addTask() {
      const [fendle, word] = [await anyFendle(), `w${newId()}`]
      const fendles = fendle ? [fendle] : []
      const { noteId } = await write(addTask, { name: word, zone: 'UTC', fendles })
      typed.push({ word, noteId })
    },
    async renameTask() {
      const task = await db.get<{ id: ThingId; name: string }>(NEW_TASK_SQL)
      if (task) await write(renameTask, task.id, `${task.name} w${newId()}`)
    },
    async deleteTaskForAWhile() {
      const task = await any<ThingId>(OPEN_TASKS_SQL)
      if (!task) return
      const deleted = await write(deleteTask, task)
      await sleep(500 * Math.random())
      await write(restoreTask, deleted)
    },
    async makeNoteOfTask() {
      const list = await any<ThingId>(LISTS_SQL)
      if (list) await write(convertToNote, list)
    },
    async moveTask() {
      const [taskId, toNoteId] = [await any<ThingId>(OPEN_TASKS_SQL), await anyOwnNote()]
      if (taskId && toNoteId) await write(moveTaskToNote, { taskId, toNoteId })
    },
    async file() {
      const [note, to] = [await anyOwnNote(), await anyFendle()]
      if (note && to) moves.push(...(await write(fileNotes, { noteIds: [note], to })))
    },
    async takeOff() {
      const [note, fendleId] = [await anyOwnNote(), await anyFendle()]
      if (!note || !fendleId) return
      const from = { fendleId, onlyHere: false }
      moves.push(...(await write(removeNotesFromFendle, { noteIds: [note], from })))
    },
    async undoMove() {
      await write(undoFendleChanges, moves.splice(-1))
    },
    async moveTheirs() {
      const link = await db.get<{ noteId: NoteId; from: FendleId }>(
        Sql`SELECT item_id AS noteId, fendle_id AS "from" FROM shared_fendle_links
        WHERE item_id NOT IN (SELECT id FROM items) ORDER BY random() LIMIT 1`,
      )
      const to = await anyFendle()
      if (!link || !to) return
      if (Math.random() < 0.5) await write(moveSharedNote, { ...link, to })
      else await write(removeMemberNote, { noteId: link.noteId, fendleId: link.from })
    },
    async makeFendle() {
      await write(createFendle, {
        name: `w${newId()}`,
        parentId: await any<FendleId>(OWN_FENDLES_SQL),
      })
    },
    /** Also moves fendles out of shared ones and back, which takes other people's notes off them for a while. */
    async moveFendle() {
      const fendleId = await any<FendleId>(OWN_FENDLES_SQL)
      const parentId = Math.random() < 0.5 ? await any<FendleId>(OWN_FENDLES_SQL) : null
      if (!fendleId) return
      const back = await any<FendleId | null>(
        Sql`SELECT parent_id AS id FROM categories WHERE id = ${quoteText(fendleId)}`,
      )
      await write(moveFendle, { fendleId, parentId })
      if (Math.random() < 0.3) return
      await sleep(2000 * Math.random())
      await write(moveFendle, { fendleId, parentId: back })
    },
    async deleteAndRestore() {
      const note = await any<NoteId>(OWN_NOTES_SQL)
      if (!note) return
      await write(deleteNotes, [note])
      await sleep(500 * Math.random())
      await write(restoreNotes, [note])
    },
    async addPicture() {
      const noteId = await any<NoteId>(OWN_NOTES_SQL)
      if (noteId) await attach(noteId, `w${newId()}`)
    },
    async addText() {
      const noteId = await any<NoteId>(OWN_NOTES_SQL)
      if (noteId) await add(noteId, `w${newId()}`)
    },
    async archive() {
      const noteId = await any<NoteId>(OWN_NOTES_SQL)
      if (noteId) await write(setNotesArchived, [noteId], Math.random() < 0.7)
    },
    async deleteNote() {
      const noteId = await any<NoteId>(OWN_NOTES_SQL)
      if (noteId) await write(deleteNotes, [noteId])
    },
    async restoreNote() {
      const noteId = await any<NoteId>(DELETED_NOTES_SQL)
      if (noteId) await write(restoreNotes, [noteId])
    },
    async deletePictureForAWhile() {
      const file = await any<string>(FILES_SQL)
      if (!file) return
      const deleted = await write(deleteFile, file)
      await sleep(500 * Math.random())
      await write(restoreFile, deleted)
    },
    async downloadPicture() {
      const noteId = await any<NoteId>(SHARED_NOTES_SQL)
      const [file] = noteId ? sharedFilesOf(await readOnce(db, sharedFilesRead(noteId))) : []
      if (file?.byteVersion) await device.downloadOriginal(file)
    },
    /** Restarts syncing, as when the app is closed and opened again. */
    async startAgain() {
      await device.disconnect()
      device.connect()
    },
  }

  return {
    ...device,
    ...person,
    name,
    typed,
    type,
    isPrivate,
    addSecret,
    takeOffTheirs,
    writeFor,
    mergeForAWhile,
    untilSent,
    actions,
    anyOwnFendle: () => any<FendleId>(OWN_FENDLES_SQL),
    anyOwnNote,
    anySharedNote: () => any<NoteId>(SHARED_NOTES_SQL),

    /** Unsent text of deleted notes is only sent after they have been restored. */
    async restoreAllNotes(): Promise<void> {
      const deleted = await db.getAll<{ id: NoteId }>(DELETED_NOTES_SQL)
      const ids = deleted.map(({ id }) => id)
      await write(restoreNotes, ids)
    },
    sharedText: async () =>
      JSON.stringify(await db.getAll(Sql`SELECT title, content FROM shared_note_copies`)),
    async unsentWords(): Promise<number> {
      return (await db.getAll(Sql`SELECT id FROM note_text_updates`)).length
    },
    kept: async () => (await readKept()).map(({ body }) => body).join('\n'),
    /**
     * The names of fendles that the app says are no longer shared, or couldn't be created, and the titles of the notes
     * in which kept text was written.
     */
    async lostNames(): Promise<string> {
      const fendles = await db.getAll(Sql`SELECT fendle_name AS name FROM ended_shares
        UNION ALL SELECT payload FROM refused_writes WHERE entity = 'category'`)
      return JSON.stringify([fendles, (await readKept()).map(({ title }) => title)])
    },
    /** All typed words found in the device's library and files, each with the table or file that contains it. */
    async words(): Promise<Map<string, string>> {
      const found = new Map<string, string>()
      const search = (place: string, content: unknown) => {
        for (const word of JSON.stringify(content, bytesAsText).match(WORD) ?? [])
          found.set(word, place)
      }
      const tables = await db.getAll<{ name: string }>(
        Sql`SELECT name FROM sqlite_master WHERE type = 'table'`,
      )
      for (const { name: table } of tables)
        search(table, await db.getAll(Sql`SELECT * FROM ${quoteIdent(table)}`))
      const filesFolder = join(folder, name, 'files')
      const paths = await readdir(filesFolder, { recursive: true, withFileTypes: true }).catch(
        () => [],
      )
      for (const file of paths) {
        const path = join(file.parentPath, file.name)
        if (file.isFile()) search(path, await readFile(path, 'utf8'))
      }
      return found
    },
  }
}

/** Gives up after a while, because other people's changes can make it impossible. */
export async function untilTrue<Result>(action: () => Promise<Result>): Promise<Result | null> {
  for (let tries = 0; tries < 100; tries++) {
    const result = await action()
    if (result) return result
    await sleep(100)
  }
  return null
}

const WORD = /w[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f-]{21}/g

const bytesAsText = (_key: string, value: unknown) =>
  value instanceof Uint8Array ? Buffer.from(value).toString('latin1') : value
