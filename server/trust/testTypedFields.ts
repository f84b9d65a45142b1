import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/recipes/shoppingList'
import { writeTypedTask } from '@fendles/client/writes/checklists/typedTask'
import { createEvent } from '@fendles/client/writes/events/createEvent'
import { updateEvent } from '@fendles/client/writes/events/updateEvent'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { renameFendle } from '@fendles/client/writes/fendles/editFendle'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { changeShoppingList } from '@fendles/client/writes/shopping/changeShoppingList'
import { completeTask } from '@fendles/client/writes/tasks/taskActions'
import { renameTask } from '@fendles/client/writes/tasks/taskFields'
import { correctPlace, savePlace } from '@fendles/client/writes/things/places'
import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { editText } from '@fendles/core/note-document/editText'
import { Sql } from '@fendles/core/schema/sql'
import { planAddTypedLine, planRenameLine } from '@fendles/core/shopping/linesOfList'
import { applyTextEdits, type TextEdit } from '@fendles/core/text-merge/textEdits'
import { paths } from '@fendles/core/wire/paths'
import { expect } from 'vitest'
import type { TestDevice } from '../testDevice'

/** A field as a person sees it on one device. */
export type OpenField = {
  /** The address to which changes are sent. */
  sentTo: string
  isReady(): boolean
  read(): Promise<string>
  write(edit: TextEdit): Promise<void>
  /** Ticks the field's task, if it has one. */
  tick?(): Promise<void>
  /** Deletes the field's whole line, if it has one. */
  removeLine?(): Promise<void>
  /** Everything that has to be the same after the server has answered. */
  shown(): Promise<string>
  retry(): void
  close(): void
}

type OpenOn = (device: TestDevice) => OpenField

/** Everything that people type in. `make` saves a field with these words, so that any device can open it. */
export const TYPED_FIELDS = {
  title: { isMerged: true, make: (device, words) => makeNoteField(device, { title: words }) },
  text: { isMerged: true, make: (device, words) => makeNoteField(device, { content: words }) },
  line: { isMerged: true, make: makeLine },
  fendle: {
    make: nameField(Sql`categories`, {
      make: (ctx, name) => createFendle(ctx, { name, parentId: null }),
      rename: (ctx, id, name) => renameFendle(ctx, { fendleId: idFrom(id), name }),
    }),
  },
  place: {
    make: nameField(Sql`entities`, {
      make: (ctx, name) => savePlace(ctx, { name }),
      rename: (ctx, id, name) => correctPlace(ctx, { placeId: idFrom(id), name }),
    }),
  },
  event: {
    make: nameField(Sql`entities`, {
      make: (ctx, name) => createEvent(ctx, { name, times: ONE_DAY }),
      rename: (ctx, id, name) => updateEvent(ctx, { eventId: idFrom(id), changes: { name } }),
    }),
  },
  task: {
    make: nameField(Sql`entities`, {
      async make(ctx, content) {
        const { id: noteId } = await makeNote(ctx, { content })
        const nothing = { name: null, day: null, recurrence: null }
        return writeTypedTask(ctx, { noteId, content, zone: 'UTC', ...nothing })
      },
      rename: (ctx, id, name) => renameTask(ctx, idFrom(id), name),
    }),
  },
  shoppingLine: {
    make: nameField(Sql`shopping_lines`, {
      async make(ctx, name) {
        await changeShoppingList(ctx, (context) => planAddTypedLine(name, context))
        const { lines } = shoppingListOf(await readOnce(ctx.tx, shoppingListRead()))
        return lines.find((line) => line.name === name)?.id ?? expect.unreachable()
      },
      rename: (ctx, lineId, name) =>
        changeShoppingList(ctx, (context) => planRenameLine({ lineId, name }, context)),
    }),
  },
} satisfies Record<string, TypedField>

const ONE_DAY = { startsAt: '2026-05-01T00:00:00Z', endsAt: null, allDay: true, timezone: 'UTC' }

export type TypedField = {
  make(device: TestDevice, words: string): Promise<OpenOn>
  /** Whether the words of two devices are merged. Otherwise, one name wins. */
  isMerged?: boolean
}

/** A name that is saved as a whole. */
function nameField(
  table: Sql,
  field: {
    make(ctx: WriteContext, name: string): Promise<string>
    rename(ctx: WriteContext, id: string, name: string): Promise<unknown>
  },
): TypedField['make'] {
  return async (device, words) => {
    const id = await device.write(field.make, words)
    return ({ db, write }) => {
      const sql = Sql`SELECT name FROM ${table} WHERE id = ?`
      const read = async () => (await db.get<{ name: string }>(sql, [id]))?.name ?? ''
      return {
        sentTo: paths.sync.push,
        isReady: () => true,
        read,
        shown: read,
        async write(edit) {
          await write(field.rename, id, applyTextEdits(await read(), [edit]))
        },
        retry() {},
        close() {},
      }
    }
  }
}

async function makeNoteField(
  device: TestDevice,
  note: { title: string } | { content: string },
): Promise<OpenOn> {
  const { id } = await device.write(makeNote, { content: 'x', ...note })
  return (on) => openNote(on, id, 'title' in note ? 'title' : 'body')
}

function openNote(device: TestDevice, id: NoteId, root: 'title' | 'body'): OpenField {
  const note = device.openNoteText(id)
  const read = async () => note.doc?.getText(root).toString() ?? ''
  return {
    sentTo: paths.note.text(id),
    isReady: () => note.doc !== null,
    read,
    shown: read,
    async write(edit) {
      editText(note.doc?.getText(root) ?? expect.unreachable(), [edit])
      await note.flushLocal()
    },
    retry: note.retry,
    close: note.close,
  }
}

const NEW_LINE = /(?<=\n- \[[ x]\] )(?!Tea).*/

/** A checklist line that is only written once somebody types in it. */
async function makeLine(device: TestDevice): Promise<OpenOn> {
  const { id } = await device.write(makeNote, { content: 'Shop\n- [ ] Tea' })
  return (on) => {
    const note = openNote(on, id, 'body')
    const readTasks = () =>
      on.db.getAll<{ id: ThingId; name: string; state: string }>(
        Sql`SELECT e.id, name, state FROM entities e JOIN item_entities l ON l.entity_id = e.id
        WHERE l.item_id = ? AND e.deleted_at IS NULL AND l.deleted_at IS NULL AND name != 'Tea'
          AND parent_entity_id IS NOT NULL`,
        [id],
      )
    return {
      ...note,
      read: async () => NEW_LINE.exec(await note.read())?.[0] ?? '',
      async write({ from, to, insert }) {
        const text = await note.read()
        const at = NEW_LINE.exec(text)?.index
        if (at !== undefined) return note.write({ from: at + from, to: at + to, insert })
        return note.write({ from: text.length, to: text.length, insert: `\n- [ ] ${insert}` })
      },
      async tick() {
        const [task] = await readTasks()
        if (task) await on.write(completeTask, task.id)
      },
      async removeLine() {
        const text = await note.read()
        const line = /\n- \[[ x]\] (?!Tea).*/.exec(text)
        if (!line) return
        await note.write({ from: line.index, to: line.index + line[0].length, insert: '' })
      },
      async shown() {
        const tasks = await readTasks()
        return [await note.read(), ...tasks.map(({ name, state }) => `${name} ${state}`)].join('\n')
      },
    }
  }
}
