import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { SYNC_PUSH_MAX_OPS } from '@fendles/core/limits/limits'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { NewOperation, OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { noteRow } from '../database/testRows'
import { MAIN_OPS_SQL, MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { insertStoredOps } from '../writes/operations'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { createUploader, type UploaderOptions, UploadRetryLater } from './createUploader'
import { PushHttpError, PushTimeoutError } from './pushErrors'

type Answer = Omit<PushResult, 'opId'>

const APPLIED: Answer = { result: 'applied' }

let db: TestLibrary
/** The entity ids of each request. */
let requests: string[][]
/** The server's result for an operation; undefined if its response leaves out the operation. */
let answerTo: (op: OutboxOp) => Answer | undefined

beforeEach(async () => {
  db = await openTestLibrary()
  requests = []
  answerTo = () => APPLIED
})
afterEach(() => db.close())

function uploader(options: Partial<UploaderOptions> = {}) {
  return createUploader({
    db,
    holdRules: [],
    settleSteps: [],
    api: {
      async push(ops) {
        requests.push(ops.map(({ entityId }) => entityId))
        return ops.flatMap((op) => {
          const answer = answerTo(op)
          return answer ? { opId: op.opId, ...answer } : []
        })
      },
    },
    ...options,
  })
}

const queue = (...ops: NewOperation[]) =>
  runWrite(db, async (ctx) => Promise.all(ops.map((op) => ctx.queue(op))), [])

const queueInBulk = (...ops: NewOperation[]) =>
  runWrite(db, (ctx) => ctx.bulk(() => ctx.queueMany(ops)), [])

const edit = (entityId = newId()): NewOperation => ({
  entity: 'item',
  entityId,
  op: 'upsert',
  payload: { content: 'Oat milk', contentBase: 'Milk' },
})

const rename = (entityId: ThingId): NewOperation => ({
  entity: 'entity',
  entityId,
  op: 'upsert',
  payload: { name: 'Tea' },
})

const waiting = () =>
  db.getAll(Sql`SELECT id FROM ${MAIN_QUEUE_SQL} UNION ALL SELECT op_id FROM bulk_ops`)
const refusals = () => db.getAll(Sql`SELECT entity_id, reason, code, message FROM refused_writes`)

const retitle: NewOperation = {
  entity: 'item',
  entityId: newId(),
  op: 'upsert',
  payload: { title: 'Journey', titleBase: 'Trip' },
}
const deleteFendle: NewOperation = {
  entity: 'category',
  entityId: newId(),
  op: 'delete',
  payload: {},
}
const viewNote: NewOperation = {
  entity: 'note_look',
  entityId: newId(),
  op: 'upsert',
  payload: { state: '', lookedAt: '2026-01-01T10:00:00.000Z' },
}
const share: NewOperation = {
  entity: 'share_capture',
  entityId: newId(),
  op: 'upsert',
  payload: { shareKey: newId(), sharedText: 'Soup', revision: 1 },
}
const refused = (code: string, message = 'No.'): Answer => ({ result: 'error', code, message })

test.each<
  [string, NewOperation, Answer | undefined, { left: number; attempts?: number; code?: string }]
>([
  ['removes an accepted operation from the queue', edit(), APPLIED, { left: 0 }],
  [
    'stores the refusal of an operation',
    edit(),
    refused('not_found'),
    { left: 0, code: 'not_found' },
  ],
  [
    'keeps an operation that failed on the server, and counts the attempt',
    edit(),
    { result: 'error', message: 'Oh.' },
    { left: 1, attempts: 1 },
  ],
  [
    'keeps an operation without a result, and counts the attempt',
    edit(),
    undefined,
    { left: 1, attempts: 1 },
  ],
  [
    'keeps an operation that the server hasn’t started, without counting an attempt',
    edit(),
    refused('not_started'),
    { left: 1 },
  ],
  [
    'stores no refusal if the operation only says that a note was viewed',
    viewNote,
    refused('note_look_refused'),
    { left: 0 },
  ],
  [
    'stores the refusal of a text change based on an old version',
    edit(),
    { result: 'stale' },
    { left: 0, code: 'note_changed_elsewhere' },
  ],
  [
    'stores the refusal of a title, because another device has changed it too',
    retitle,
    { result: 'stale' },
    { left: 0, code: 'note_changed_elsewhere' },
  ],
  ['stores no refusal for an outdated deletion', deleteFendle, { result: 'stale' }, { left: 0 }],
  [
    'stores a refusal if the deleted fendle had been merged into another one',
    deleteFendle,
    { ...APPLIED, canonicalId: newId() },
    { left: 0, code: 'original_kept' },
  ],
  [
    'stores no refusal for a note from the share sheet if the server has a newer version',
    share,
    refused('share_revision_older'),
    { left: 0 },
  ],
  [
    'stores the refusal of a note from the share sheet if the note has been deleted',
    share,
    refused('share_note_deleted'),
    { left: 0, code: 'share_note_deleted' },
  ],
])('%s', async (_, op, answer, { left, attempts, code }) => {
  answerTo = () => answer
  await queue(op)
  const upload = uploader().uploadMain()
  await (left > 0 ? expect(upload).rejects.toThrow(UploadRetryLater) : upload)
  expect(await waiting()).toHaveLength(left)
  expect(await db.get(Sql`SELECT attempts FROM upload_attempts`)).toEqual(
    attempts === undefined ? null : { attempts },
  )
  expect(await refusals()).toMatchObject(code ? [{ code }] : [])
})

test.each([
  [
    'on the server',
    async ([op]: OutboxOp[]) => [
      {
        opId: op?.opId ?? '',
        result: 'error',
        message: `Failed ${requests.length} times.`,
      } as const,
    ],
    'Failed 10 times.',
  ],
  [
    'at a proxy that finds it too large',
    async () => {
      throw await PushHttpError.of(new Response('<h1>Too large</h1>', { status: 413 }))
    },
    'This is too large for the network between this device and the server.',
  ],
])(
  'a change that keeps failing %s is refused, and the person is told why',
  async (_, push, why) => {
    await queue(edit())
    const api = {
      push(ops: OutboxOp[]) {
        requests.push([])
        return push(ops)
      },
    }
    const { uploadMain } = uploader({ api })
    for (let attempt = 1; attempt < 10; attempt++) {
      await expect(uploadMain()).rejects.toThrow(UploadRetryLater)
    }
    await uploadMain()
    expect(await refusals()).toMatchObject([{ reason: 'server_error', message: why }])
    expect(await db.getAll(Sql`SELECT * FROM upload_attempts`)).toEqual([])
  },
)

test("changes that can't be sent are refused and don't block the others", async () => {
  const [forgotten, broken, good] = [newId(), newId(), newId()]
  await db.execute(
    Sql`INSERT INTO items (id, user_id, source, content, client_updated_at, created_at, updated_at) VALUES (?, '', '', '', '', '', '')`,
    [forgotten],
  )
  const stamp = { opId: newId(), clientUpdatedAt: '2026-01-01T10:00:00.000000Z' }
  const op = { entity: 'item', entityId: broken, op: 'upsert', payload: '{"content":5}' }
  await insertStoredOps(db, [{ ...op, ...stamp }])
  await queue(edit(good))
  await uploader().uploadMain()
  expect(requests).toEqual([[good]])
  expect(await waiting()).toEqual([])
  expect(await refusals()).toMatchObject([
    {
      entity_id: forgotten,
      reason: 'never_queued',
      message: `Rows changed on this device and no change was queued: items ${forgotten}`,
    },
    { entity_id: broken, reason: 'not_understood' },
  ])
})

test("doesn't refuse a write that changes more rows than are read at once", async () => {
  const saveMany = async (ctx: WriteContext) => {
    await ctx.queue(edit())
    for (let n = 0; n < 500; n++) await ctx.insert(notes, noteRow({ id: newId() }))
  }
  await runWrite(db, saveMany, [])
  await uploader().uploadMain()
  expect(await refusals()).toEqual([])
  expect(await waiting()).toEqual([])
})

test("doesn't send a change that the person undoes while another request is running", async () => {
  const [first, second] = [newId(), newId()]
  await queue(edit(first))
  await queue(edit(second))
  const push = async (ops: OutboxOp[]) => {
    requests.push(ops.map(({ entityId }) => entityId))
    await db.execute(
      Sql`DELETE FROM ${MAIN_QUEUE_SQL} WHERE id IN (SELECT entry FROM ${MAIN_OPS_SQL} WHERE entity_id = ?)`,
      [second],
    )
    return ops.map(({ opId }) => ({ opId, ...APPLIED }))
  }
  await uploader({ api: { push }, holdRules: [{ mustFollow: () => true }] }).uploadMain()
  expect(requests).toEqual([[first]])
})

test('splits a refused request in half until the faulty operation is alone', async () => {
  const ids = Array.from({ length: 5 }, newId)
  await queue(...ids.map(edit))
  const culprit = ids[3]
  const sizes: number[] = []
  const push = async (ops: OutboxOp[]) => {
    sizes.push(ops.length)
    if (ops.some(({ entityId }) => entityId === culprit)) {
      throw new PushHttpError(413, 'Too much.', 'too_large')
    }
    return ops.map(({ opId }) => ({ opId, ...APPLIED }))
  }
  await uploader({ api: { push } }).uploadMain()
  expect(sizes).toEqual([5, 3, 2, 1, 1])
  expect(await refusals()).toMatchObject([{ entity_id: culprit, reason: 'not_understood' }])
  expect(await waiting()).toEqual([])
})

test.each([
  [400, 'all operations stay', 2],
  [413, 'only the operation that is too long stays', 1],
])('after status %i from a proxy, %s queued and none is refused', async (status, _what, left) => {
  const long = newId()
  await queue(edit(), edit(long))
  const answer = () => PushHttpError.of(new Response('<h1>Not here</h1>', { status }))
  const push = async (ops: OutboxOp[]) => {
    if (status === 400 || ops.some(({ entityId }) => entityId === long)) throw await answer()
    return ops.map(({ opId }) => ({ opId, ...APPLIED }))
  }
  await expect(uploader({ api: { push } }).uploadMain()).rejects.toThrow()
  expect(await refusals()).toEqual([])
  expect(await waiting()).toHaveLength(left)
})

test('an operation that must follow another waits until the earlier one is settled', async () => {
  const [first, follower, other] = [newId(), newId(), newId()]
  await queue(edit(first), edit(follower), edit(other))
  const mustFollow = (later: OutboxOp, earlier: OutboxOp) =>
    earlier.entityId === first && later.entityId === follower
  const { uploadMain } = uploader({ holdRules: [{ mustFollow }] })
  answerTo = ({ entityId }) => (entityId === first ? refused('not_started') : APPLIED)
  await expect(uploadMain()).rejects.toThrow(UploadRetryLater)
  answerTo = () => APPLIED
  await uploadMain()
  expect(requests).toEqual([[first], [other], [first], [follower]])
})

test('a task’s link to its note waits until the server has created the task', async () => {
  const [taskId, noteId] = [newId(), newId()]
  const link = { entity: 'item_entity', op: 'upsert', payload: { entityId: taskId } } as const
  const others = Array.from({ length: SYNC_PUSH_MAX_OPS - 1 }, () => edit())
  await queue(rename(taskId), ...others, { ...link, entityId: noteId })
  const { uploadMain } = uploader()
  answerTo = ({ entityId }) => (entityId === taskId ? refused('not_started') : APPLIED)
  await expect(uploadMain()).rejects.toThrow(UploadRetryLater)
  answerTo = () => APPLIED
  await uploadMain()
  expect(requests.slice(1)).toEqual([[taskId, noteId]])
})

test('nothing leaves the queue if processing a response fails', async () => {
  await queue(edit())
  let isBroken = true
  const sent = async () => {
    if (isBroken) throw new Error('Full disk.')
  }
  const { uploadMain } = uploader({ settleSteps: [{ sent }] })
  await expect(uploadMain()).rejects.toThrow('Full disk.')
  expect(await waiting()).toHaveLength(1)
  isBroken = false
  await uploadMain()
  expect(await waiting()).toEqual([])
})

test('changes to a thing are sent in order, even if some are in the bulk queue', async () => {
  const [tea, soup] = [newId(), newId()]
  await queueInBulk(rename(tea), rename(soup), rename(tea))
  await queue(edit(), rename(tea))
  await uploader().uploadMain()
  expect(requests).toEqual([[expect.any(String), tea, tea, tea]])
  expect(await db.getAll(Sql`SELECT entity_id FROM bulk_ops`)).toEqual([{ entity_id: soup }])
})

test('sends at most 100 bulk operations in one request, and refuses unreadable ones', async () => {
  await queueInBulk(...Array.from({ length: 250 }, () => edit()))
  await db.execute(
    Sql`UPDATE bulk_ops SET payload = '{' WHERE op_id = (SELECT max(op_id) FROM bulk_ops)`,
  )
  expect(await uploader().drainBulk()).toBe(true)
  expect(requests.map(({ length }) => length)).toEqual([100, 100, 49])
  expect(await refusals()).toMatchObject([{ message: 'A stored bulk change could not be read.' }])
})

test("a refused or postponed bulk operation doesn't block the others", async () => {
  const [no, later, yes] = [newId(), newId(), newId()]
  await queueInBulk(edit(no), edit(later), edit(yes))
  answerTo = ({ entityId }) =>
    entityId === no ? refused('not_found') : entityId === later ? refused('not_started') : APPLIED
  expect(await uploader().drainBulk()).toBe(false)
  expect(await db.getAll(Sql`SELECT entity_id FROM bulk_ops`)).toEqual([{ entity_id: later }])
  // The sync engine will replace the refused row with the server's copy.
  expect(await db.getAll(Sql`SELECT row_id FROM ps_updated_rows`)).toEqual([{ row_id: no }])
})

test('after two timeouts, reports the server as silent since the first request, until it responds again', async () => {
  await queue(edit(), edit())
  const silences: (number | null)[] = []
  const push = (_ops: OutboxOp[], signal: AbortSignal) =>
    new Promise<PushResult[]>((_, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason))
    })
  const api = { push }
  const onSilence = (since: number | null) => silences.push(since)
  const { uploadMain } = uploader({ api, onSilence, pushTimeoutMs: 20 })
  const started = Date.now()
  await expect(uploadMain()).rejects.toThrow(PushTimeoutError)
  expect(silences).toEqual([])
  const afterFirst = Date.now()
  await expect(uploadMain()).rejects.toThrow(PushTimeoutError)
  expect(silences).toEqual([expect.any(Number)])
  expect(silences[0]).toBeGreaterThanOrEqual(started)
  expect(silences[0]).toBeLessThan(afterFirst)

  api.push = async (ops) => ops.map(({ opId }) => ({ opId, ...APPLIED }))
  await uploadMain()
  expect(silences.at(-1)).toBeNull()
})
