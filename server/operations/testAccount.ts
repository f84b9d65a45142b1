import { type AccountId, type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { paths } from '@fendles/core/wire/paths'
import { type PushResult, pushResponseSchema } from '@fendles/core/wire/push'
import { accountRows } from '../storage/accountRows'
import type { TestServer } from '../testServer'
import { fendlesOfNote } from './noteFilings'

/** A change to the library, sent with `push`. By default, it is an upsert made now. */
export type TestOp = {
  entity: string
  entityId: string
  payload?: object
  op?: 'upsert' | 'delete'
  clientUpdatedAt?: string
  opId?: string
  told?: AccountId[]
  knownInvitations?: number
}

export type TestAccount = Awaited<ReturnType<typeof openTestAccount>>

/** Opens the account with this name. If there is none, creates it with an empty library. */
export async function openTestAccount(server: TestServer, name: string = newId()) {
  const person = await server.person(name)
  const rows = accountRows(server.context.db, person.userId)

  async function push(...ops: TestOp[]): Promise<PushResult[]> {
    const clientUpdatedAt = new Date().toISOString()
    const body = {
      ops: ops.map((op) => ({ opId: newId(), op: 'upsert', payload: {}, clientUpdatedAt, ...op })),
    }
    const answer = await person.ask(paths.sync.push, { method: 'POST', body })
    if (!answer.ok) throw new Error(await answer.text())
    return pushResponseSchema.parse(await answer.json()).results
  }

  /** The result of each operation in one word. */
  async function outcomes(...ops: TestOp[]): Promise<string[]> {
    return (await push(...ops)).map(({ result, code }) => code ?? result)
  }

  return {
    ...person,
    rows,
    inboxId: at(rows.where(fendles, Sql`TRUE`), 0).id,
    push,
    outcomes,
    async fendle(name: string, parentId: FendleId | null = null): Promise<FendleId> {
      const id = newId()
      await push(fendleOp(id, { name, parentId }))
      return id
    },
    async note(content: string, ...fendleIds: FendleId[]): Promise<NoteId> {
      const id = newId()
      const filings = fendleIds.map((categoryId) => ({
        entity: 'item_category',
        entityId: id,
        payload: { categoryId },
      }))
      const made = await outcomes(noteOp(id, { content, source: 'text' }), ...filings)
      if (made.some((outcome) => outcome !== 'applied')) throw new Error(made.join())
      return id
    },
    fendlesOf: (noteId: NoteId): FendleId[] => fendlesOfNote({ rows }, noteId),
    /** Leaves out fendles that somebody else shared with the person. */
    fendleNamesOf: (noteId: NoteId): string[] =>
      rows
        .findAll(fendles, fendlesOfNote({ rows }, noteId))
        .map(({ name }) => name)
        .sort(),
  }
}

export function noteOp(entityId: string, payload: object, rest: Partial<TestOp> = {}): TestOp {
  return { entity: 'item', entityId, payload, ...rest }
}

export function thingOp(entityId: string, payload: object, rest: Partial<TestOp> = {}): TestOp {
  return { entity: 'entity', entityId, payload, ...rest }
}

export function fendleOp(entityId: string, payload: object, rest: Partial<TestOp> = {}): TestOp {
  return { entity: 'category', entityId, payload, ...rest }
}

export function minutesFromNow(minutes: number): string {
  return new Date(Date.now() + minutes * 60_000).toISOString()
}
