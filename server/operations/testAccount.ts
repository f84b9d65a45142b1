import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { paths } from '@fendles/core/wire/paths'
import { type PushResult, pushResponseSchema } from '@fendles/core/wire/push'
import { accountRows } from '../storage/accountRows'
import type { TestServer } from '../testServer'

/** An operation as a test states it: an upsert made now, unless it says otherwise. */
export type TestOp = {
  entity: string
  entityId: string
  payload?: object
  op?: 'upsert' | 'delete'
  clientUpdatedAt?: string
  opId?: string
}

export type TestAccount = Awaited<ReturnType<typeof openTestAccount>>

/** A person who sends operations: a new one with an empty library, unless `name` is known. */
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

  return {
    ...person,
    rows,
    inboxId: rows.where(fendles, 'TRUE')[0]?.id ?? '',
    push,
    /** What became of each operation, in short. */
    async outcomes(...ops: TestOp[]): Promise<string[]> {
      return (await push(...ops)).map(({ result, code }) => code ?? result)
    },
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

/** A moment that many minutes from now. */
export function minutesFromNow(minutes: number): string {
  return new Date(Date.now() + minutes * 60_000).toISOString()
}
