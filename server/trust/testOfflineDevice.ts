import type { SqlRow } from '@fendles/client/database/port'
import type { TestLibrary } from '@fendles/client/database/testLibrary'
import { deletedFendlesRead } from '@fendles/client/reads/fendles/fendleDeletes'
import { readOnce } from '@fendles/client/reads/makeRead'
import { MAIN_OPS_SQL, MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { createUploader } from '@fendles/client/upload/createUploader'
import { factsToUndo, updateEvent } from '@fendles/client/writes/events/updateEvent'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import { renameFendle, undoFendleEdit } from '@fendles/client/writes/fendles/editFendle'
import { settleFendleDelete } from '@fendles/client/writes/fendles/fendleDeleteUpload'
import { moveFendle } from '@fendles/client/writes/fendles/moveFendle'
import {
  type RestoreOnServer,
  restoreDeletedFendle,
} from '@fendles/client/writes/fendles/restoreDeletedFendle'
import { saveSmartFendle, undoSmartFendleChange } from '@fendles/client/writes/fendles/smartFendles'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { settleFendleMove } from '@fendles/client/writes/notes/fendleMoveUpload'
import { settleNoteRestore } from '@fendles/client/writes/notes/remakeNote'
import { setNoteFendles } from '@fendles/client/writes/notes/setNoteFendles'
import { undoFendleChanges } from '@fendles/client/writes/notes/undoFendleMove'
import { updateQueuedMoves } from '@fendles/client/writes/notes/updateQueuedMoves'
import { runWrite, type Write, type WriteContext } from '@fendles/client/writes/runWrite'
import { changeThingKind, undoKindChange } from '@fendles/client/writes/things/changeThingKind'
import {
  deleteSavedThing,
  restoreSavedThing,
  settleThingDelete,
} from '@fendles/client/writes/things/deleteSavedThing'
import { correctPlace } from '@fendles/client/writes/things/places'
import { patchThingAttributes } from '@fendles/client/writes/things/thingDetails'
import { changeThingFendles } from '@fendles/client/writes/things/thingFilings'
import { setThingState } from '@fendles/client/writes/things/thingState'
import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import {
  fendles,
  noteFilings,
  smart_fendles,
  thingFilings,
} from '@fendles/core/schema/fendleTables'
import { insertSql } from '@fendles/core/schema/insertSql'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'

export const SYNCED_TABLES: readonly Table[] = [
  fendles,
  notes,
  noteFilings,
  things,
  thingFilings,
  thingLinks,
  smart_fendles,
]

type Server = {
  push(ops: OutboxOp[]): Promise<PushResult[]>
  rowsOf(table: Table): SqlRow[]
  restoreFendle: RestoreOnServer
}

type Options = { userId: AccountId; now(): Date }

export type OfflineDevice = ReturnType<typeof openOfflineDevice>

/** A device on which a person organizes fendles, notes, places and events. It is offline except during `exchange`. */
export function openOfflineDevice(db: TestLibrary, server: Server, { userId, now }: Options) {
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId, now: () => isoNow(now()) })

  const settleSteps = [
    updateQueuedMoves,
    settleFendleMove,
    settleNoteRestore,
    settleFendleDelete,
    settleThingDelete,
  ]
  const uploader = createUploader({ db, api: server, holdRules: [], settleSteps })
  const putBack = (fendleId: FendleId) =>
    restoreDeletedFendle({ db, write, send: uploader.uploadMain }, fendleId, server.restoreFendle)

  /** Picks the nth existing row in the order of creation, starting over after the last one. */
  async function pick<Id extends string>(from: Sql, nth: number): Promise<Id | null> {
    const rows = await db.getAll<{ id: Id }>(Sql`SELECT id FROM ${from} ORDER BY id`)
    return rows[nth % rows.length]?.id ?? null
  }
  const aFendle = (nth: number) =>
    pick<FendleId>(Sql`categories WHERE deleted_at IS NULL AND name != 'Inbox'`, nth)
  const aNote = (nth: number) => pick<NoteId>(Sql`items WHERE deleted_at IS NULL`, nth)
  const aThing = (kind: Sql, nth: number) =>
    pick<ThingId>(Sql`entities WHERE deleted_at IS NULL AND kind = ${kind}`, nth)
  const aPlace = (nth: number) => aThing(Sql`'place'`, nth)
  const anEvent = (nth: number) => aThing(Sql`'event'`, nth)

  async function changeEvent(eventId: ThingId, changes: object): Promise<Undo> {
    const change = await write(updateEvent, { eventId, changes })
    return () =>
      write(async (ctx: WriteContext) => {
        await updateEvent(ctx, { eventId, changes: await factsToUndo(ctx.tx, eventId, change) })
      })
  }

  /** Each action returns a function that undoes it, or a falsy value if the test can't undo it. */
  const actions = {
    async renameFendle({ nth, word }) {
      const fendleId = await aFendle(nth)
      const fendle = await db.get<{ name: string }>(Sql`SELECT name FROM categories WHERE id = ?`, [
        fendleId,
      ])
      if (!fendleId || !fendle) return null
      await write(renameFendle, { fendleId, name: word })
      const edit = { fendleId, before: { name: fendle.name }, after: { name: word } }
      return () => write(undoFendleEdit, edit)
    },
    async moveFendle({ nth, to }) {
      const [fendleId, parentId] = [await aFendle(nth), await aFendle(to)]
      if (!fendleId) return null
      const move = { fendleId, parentId: parentId === fendleId ? null : parentId }
      const back = await write(moveFendle, move)
      return back.parentId === move.parentId ? null : () => write(moveFendle, { fendleId, ...back })
    },
    async changeSmartFendle({ word }) {
      const sql = Sql`SELECT id, name, filters FROM smart_fendles WHERE deleted_at IS NULL`
      const smart = await db.get<{ id: string; name: string; filters: string }>(sql)
      if (!smart) return null
      const { id, name } = smart
      const after = { name, filters: { text: word } }
      await write(saveSmartFendle, { id, ...after })
      const before = { name, filters: JSON.parse(smart.filters) }
      return () => write(undoSmartFendleChange, { id, before, after })
    },
    async deleteFendle({ nth }) {
      const fendleId = await aFendle(nth)
      if (!fendleId) return null
      await write(deleteFendle, fendleId)
      return () => putBack(fendleId)
    },
    async restoreFendle({ nth }) {
      const deleted = await readOnce(db, deletedFendlesRead())
      const gone = deleted[nth % deleted.length]
      if (gone) await putBack(gone.id)
      return null
    },
    async moveNote({ nth, to }) {
      const [noteId, fendleId] = [await aNote(nth), await aFendle(to)]
      if (!noteId || !fendleId) return null
      const change = await write(setNoteFendles, { noteId, fendles: [fendleId] })
      return change && (() => write(undoFendleChanges, [change]))
    },
    async alsoPutNoteOn({ nth, to }) {
      const [noteId, fendleId] = [await aNote(nth), await aFendle(to)]
      if (!noteId || !fendleId) return null
      const on = await db.getAll<{ id: FendleId }>(
        Sql`SELECT category_id AS id FROM item_categories f JOIN categories c ON c.id = category_id
        WHERE item_id = ? AND f.deleted_at IS NULL AND c.name != 'Inbox'`,
        [noteId],
      )
      const all = [...on.map(({ id }) => id), fendleId]
      const change = await write(setNoteFendles, { noteId, fendles: all })
      return change && (() => write(undoFendleChanges, [change]))
    },
    async deleteNote({ nth }) {
      const noteId = await aNote(nth)
      if (!noteId) return null
      await write(deleteNotes, [noteId])
      return () => write(restoreNotes, [noteId])
    },
    async renamePlace({ nth, word }) {
      const placeId = await aPlace(nth)
      if (placeId) await write(correctPlace, { placeId, name: word })
      return null
    },
    async markPlaceVisited({ nth }) {
      const thingId = await aPlace(nth)
      if (thingId) await write(setThingState, { thingId, state: 'visited', stateAt: isoNow(now()) })
      return null
    },
    async setPhoneNumber({ nth, word }) {
      const thingId = await aPlace(nth)
      const edit = (attributes: object) => ({ ...attributes, phone: word })
      if (thingId) await write(patchThingAttributes, { thingId, edit })
      return null
    },
    async alsoPutPlaceOn({ nth, to }) {
      const [thingId, fendleId] = [await aPlace(nth), await aFendle(to)]
      if (!thingId || !fendleId) return null
      const change = await write(changeThingFendles, { thingId, added: [fendleId], removed: [] })
      const back = { thingId, added: change.removed, removed: change.added }
      return () => write(changeThingFendles, back)
    },
    async deletePlace({ nth }) {
      const placeId = await aPlace(nth)
      const deleted = placeId && (await write(deleteSavedThing, placeId))
      return deleted && (() => write(restoreSavedThing, deleted))
    },
    async turnIntoTask({ nth }) {
      const thingId = await aThing(Sql`'product'`, nth)
      const changed =
        thingId && (await write(changeThingKind, { thingId, from: 'product', to: 'task' }))
      return changed && (() => write(undoKindChange, changed))
    },
    async renameEvent({ nth, word }) {
      const eventId = await anEvent(nth)
      return eventId && changeEvent(eventId, { name: word })
    },
    async moveEventToFendle({ nth, to }) {
      const [eventId, fendleId] = [await anEvent(nth), await aFendle(to)]
      return eventId && fendleId && changeEvent(eventId, { fendleId })
    },
    async setEventPlace({ nth, to }) {
      const [eventId, placeId] = [await anEvent(nth), await aPlace(to)]
      return eventId && placeId && changeEvent(eventId, { placeId })
    },
    async deleteEvent({ nth }) {
      const eventId = await anEvent(nth)
      const deleted = eventId && (await write(deleteSavedThing, eventId))
      return deleted && (() => write(restoreSavedThing, deleted))
    },
  } satisfies Record<string, (target: Target) => Promise<Undo | null | ''>>

  return {
    db,
    write,
    async exchange(): Promise<void> {
      await uploader.uploadMain()
      await write((ctx) => ctx.bulk(() => replaceRows(ctx, server)))
    },
    actions,
    /**
     * All rows that aren't deleted and don't belong to a deleted note, without the times of changes and the places of
     * fendles. For thing filings, only the ids, because putting a thing back on a fendle also changes other columns of
     * its filing.
     */
    async liveRows(): Promise<SqlRow[]> {
      const rows = await Promise.all(
        SYNCED_TABLES.map((table) => {
          const columns = table === thingFilings ? Sql`id` : Sql`*`
          const live = Sql`${quoteIdent(table.name)} WHERE deleted_at IS NULL`
          return db.getAll(Sql`SELECT ${columns} FROM ${live} ORDER BY id`)
        }),
      )
      const live = new Set(rows.flat().map(({ id }) => id))
      const shown = rows.flat().filter(({ item_id: noteId = null }) => !noteId || live.has(noteId))
      return shown.map(({ updated_at: _, client_updated_at: __, sort_order: ___, ...row }) => {
        const { venue_entity_id: placeId = null } = row
        return { ...row, venue_entity_id: live.has(placeId) ? placeId : null }
      })
    },
    async unsent(): Promise<string[]> {
      const ops = await db.getAll<{ id: string }>(Sql`SELECT op_id AS id FROM ${MAIN_OPS_SQL}`)
      return ops.map(({ id }) => id)
    },
  }
}

export type Undo = () => Promise<unknown>
export type Target = {
  /** Selects the fendle, note, place or event to change. */
  nth: number
  /** Selects the fendle or place to move it to. */
  to: number
  word: string
}

/** Replaces the local rows like the sync engine does when nothing is waiting to be sent. */
async function replaceRows({ tx }: WriteContext, server: Server): Promise<void> {
  for (const table of SYNCED_TABLES) {
    await tx.execute(Sql`DELETE FROM ${quoteIdent(table.name)}`)
    for (const row of server.rowsOf(table)) {
      await tx.execute(insertSql(table.name, Object.keys(row)), Object.values(row))
    }
  }
  await tx.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
}
