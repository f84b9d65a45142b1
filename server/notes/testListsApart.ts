import { checklistForNewNote } from '@fendles/client/writes/checklists/typedLines'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { setTaskDays } from '@fendles/client/writes/tasks/taskDays'
import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer, type TestServer } from '../testServer'
import { waitForFollowUp, waitForSync } from '../testSync'

export type Change = (device: TestDevice, noteId: NoteId) => Promise<unknown>

export type ListApart = {
  text: string
  onPhone: Change
  onTablet: Change
}

export async function openTwoDevices() {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const phone = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  const both = [phone, tablet]

  return {
    server,
    phone,
    tablet,
    /**
     * Changes each list on both devices while they are offline. Returns its text and tasks after
     * both devices have reconnected. With `downloadsFirst`, each device has the other's text before it sends its own.
     */
    async changeApart(
      lists: readonly ListApart[],
      { isPhoneFirst, downloadsFirst = false }: { isPhoneFirst: boolean; downloadsFirst?: boolean },
    ) {
      for (const device of both) device.connect()
      const changing: (ListApart & { noteId: NoteId })[] = []
      for (const list of lists) {
        changing.push({ ...list, noteId: await makeList(phone, list.text) })
      }
      await waitForSync(server, ...both)
      for (const { noteId, text } of changing) {
        const noteText = tablet.openNoteText(noteId)
        await expect.poll(() => noteText.doc?.getText('body').toString()).toBe(text)
        noteText.close()
      }
      for (const device of both) await device.disconnect()

      for (const { noteId, onPhone, onTablet } of changing) {
        await onPhone(phone, noteId)
        await onTablet(tablet, noteId)
      }
      for (const device of isPhoneFirst ? [phone, tablet] : [tablet, phone]) {
        for (const { noteId } of downloadsFirst ? changing : []) {
          await downloadDocument(server, device, noteId)
        }
        device.connect()
        await waitForFollowUp(server, device)
      }
      await waitForSync(server, ...both)
      const results = []
      for (const { noteId } of changing) {
        const tasks = (await tasksOf(phone, noteId)).map(({ name, day, state }) =>
          [name, ...(day ? [`due ${day}`] : []), ...(state === 'done' ? ['done'] : [])].join(', '),
        )
        results.push({ text: await textOf(phone, noteId), tasks: tasks.toSorted() })
      }
      await phone.write(
        deleteNotes,
        changing.map(({ noteId }) => noteId),
      )
      await waitForSync(server, ...both)
      for (const device of both) await device.disconnect()
      return results
    },
    async close() {
      for (const device of both) await device.close()
      await server.stop()
    },
  }
}

/** Stores the server's current document of a note on a device, as if it had just been downloaded. */
export async function downloadDocument(
  { context }: Pick<TestServer, 'context'>,
  { db, userId }: TestDevice,
  noteId: NoteId,
): Promise<void> {
  const stored = accountRows(context.db, userId).find(note_documents, noteId)
  const state = Buffer.from(stored?.state ?? []).toString('base64')
  await db.writeTransaction((tx) =>
    // The device may already have an earlier copy.
    tx.execute(Sql`REPLACE INTO note_doc_downloads (id, note_id, state) VALUES (?, ?, ?)`, [
      noteId,
      noteId,
      state,
    ]),
  )
}

/** The first task is due on the 1st, the second on the 2nd, and so on. */
export async function makeList(device: TestDevice, text: string): Promise<NoteId> {
  const { id } = await device.write(async (ctx) => {
    const note = await makeNote(ctx, { content: text })
    await checklistForNewNote(ctx, note.id)
    return note
  })
  const lines = (await tasksOf(device, id)).filter(({ listId }) => listId !== null)
  const days = lines.map(({ taskId }, index) => ({ taskId, day: { dueOn: dayOfTask(index) } }))
  await device.write(setTaskDays, days, 'UTC')
  return id
}

export const dayOfTask = (index: number) => `2026-05-0${index + 1}`

export async function textOf({ db }: TestDevice, noteId: NoteId): Promise<string> {
  const sql = Sql`SELECT content FROM items WHERE id = ?`
  return (await db.get<{ content: string }>(sql, [noteId]))?.content ?? ''
}

/** In the order of the text. The checklist itself is a task too, but has no `listId`. */
export function tasksOf({ db }: TestDevice, noteId: NoteId) {
  type Task = {
    taskId: ThingId
    listId: ThingId | null
    name: string
    day: string | null
    state: string | null
  }
  return db.getAll<Task>(
    Sql`SELECT task.id AS taskId, parent_entity_id AS listId, name, due_on AS day, state FROM entities task
      JOIN item_entities link ON link.entity_id = task.id AND link.deleted_at IS NULL
      WHERE item_id = ? AND task.deleted_at IS NULL ORDER BY anchor_start`,
    [noteId],
  )
}
