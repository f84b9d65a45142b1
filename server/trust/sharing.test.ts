import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { writeLibraryFact } from '@fendles/client/database/libraryFactTable'
import { OriginalUnavailableError } from '@fendles/client/files/originalUnavailableError'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { moveFendle } from '@fendles/client/writes/fendles/moveFendle'
import { restoreDeletedFendle } from '@fendles/client/writes/fendles/restoreDeletedFendle'
import { NotePageRuleError } from '@fendles/client/writes/notes/notePageRuleError'
import { TaskRuleError } from '@fendles/client/writes/tasks/taskRuleError'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { at } from '@fendles/core/values/at'
import { paths } from '@fendles/core/wire/paths'
import {
  invitationsSchema,
  type MemberRole,
  type ShareTarget,
  sharedByMeSchema,
  shareListingSchema,
  shareSchema,
  stoppedSharingSchema,
} from '@fendles/core/wire/sharing'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openContext } from '../context'
import { openAccount } from '../people/accounts'
import { readSettings } from '../settings'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { openTestProxy } from './testProxy'
import { startServerProcess } from './testServerProcess'
import { type ShareRules, whatSharesAllow } from './testShareRules'
import {
  openSharingDevice,
  type SharingDevice,
  type TypedWord,
  untilTrue,
} from './testSharingDevice'

/** How long people share at random. Use `FENDLES_SHARING_SECONDS=600` to look for rare faults. */
const SECONDS = Number(process.env.FENDLES_SHARING_SECONDS ?? 6)
const JSON_BODY = { 'content-type': 'application/json' }
const SETTLING_MS = (60 + SECONDS) * 1000

test('gives each device exactly what sharing allows after three people have shared at random', {
  timeout: 2 * SETTLING_MS + 60_000,
}, async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-sharing-'))
  const people = await openPeople(folder)
  let server = await startServerProcess(folder)
  const { url } = server
  const port = Number(new URL(url).port)
  const devices = await Promise.all(
    people.flatMap((person) =>
      ['phone', 'tablet'].map(async (kind) => {
        const connection = await openTestProxy(url)
        const getHeaders = () => headersOf(connection.url, person.session)
        const name = `${person.name}-${kind}-${newId()}`
        const opening = { folder, url: connection.url, name, person: { ...person, getHeaders } }
        return { ...(await openSharingDevice(opening)), ...person, name, connection, url }
      }),
    ),
  )
  onTestFinished(async () => {
    for (const device of devices) {
      await device.close()
      device.connection.close()
    }
    await server.kill()
    await rm(folder, { recursive: true })
  })
  // Devices must keep typed text that can't be sent anymore, even if its record is damaged.
  const writeDamaged = devices.map(async ({ write, userId }) =>
    write(async (ctx) => writeLibraryFact(ctx.tx, `note-text-recovery:${userId}:x:0`, 'w{')),
  )
  await Promise.all(writeDamaged)
  for (const device of devices) {
    await device.write(createFendle, { name: `w${newId()}`, parentId: null })
    await device.actions.write()
  }
  const phones = devices.filter(({ name }) => name.includes('phone'))
  for (const phone of phones) await expect.poll(phone.unsent, { timeout: 30_000 }).toEqual([])

  const end = Date.now() + SECONDS * 1000
  async function repeat(pauseMs: number, action: () => Promise<unknown>): Promise<void> {
    while (Date.now() < end) {
      await sleep(pauseMs * Math.random())
      await action()
    }
  }
  const leaks = new Set<string>()
  function noteLeaks({ userId, name }: Device, text: string): void {
    const others = people.filter((person) => person.userId !== userId)
    for (const { secrets } of others) {
      for (const word of secrets) if (text.includes(word)) leaks.add(`${name} has ${word}`)
    }
  }
  await Promise.all([
    repeat(12_000, async () => {
      await server.kill()
      server = await startServerProcess(folder, port)
    }),
    ...phones.map(async (owner) => {
      const id = await owner.anyOwnFendle()
      if (!id) return
      circles.add(id)
      const others = phones.filter((phone) => phone !== owner)
      await repeat(1500, () => tryTo(() => shareForAWhile(owner, id, others)))
    }),
    ...phones.map((phone) => repeat(3000, () => tryTo(phone.mergeForAWhile))),
    ...devices.flatMap((device) => [
      repeat(4000, async () => {
        device.connection.cut()
        await sleep(800 * Math.random())
        device.connection.restore()
      }),
      // A device applies no changes from others while it has unsent ones. Phones get time to notice what is private.
      repeat(phones.includes(device) ? 5000 : 200, () =>
        tryTo(anyOf(Object.values(device.actions))),
      ),
      repeat(600, () => tryTo(() => shareAtRandom(device, devices))),
      repeat(5000, () => tryTo(() => duplicate(device))),
      repeat(9000, () => tryTo(() => deleteForAWhile(device, people))),
      repeat(200, async () => noteLeaks(device, await device.sharedText())),
    ]),
  ])
  // `shareAtRandom` leaves a connection cut if its request fails.
  for (const { connection } of devices) connection.restore()
  for (const device of devices) await device.restoreAllNotes()

  const rules = () => whatSharesAllow(join(folder, 'server.db'))
  await expect
    .poll(
      async () => {
        const allowed = rules()
        return (await Promise.all(devices.map((device) => differences(device, allowed)))).flat()
      },
      { timeout: SETTLING_MS, interval: 500 },
    )
    .toEqual([])

  for (const device of devices) {
    const { userId, name } = device
    const devicesOfPerson = devices.filter((one) => one.userId === userId)
    const kept = (await Promise.all(devicesOfPerson.map((one) => one.kept()))).join()
    expect(kept, name).toContain('w{')
    // Typed text reaches the server's rows with a delay, and pictures are uploaded later.
    const lost = () => {
      const { textOf } = rules()
      const isThere = ({ word, noteId }: TypedWord) =>
        textOf(noteId).includes(word) || kept.includes(word)
      return device.typed.filter((typed) => !isThere(typed))
    }
    await expect.poll(lost, { message: `${name} lost text`, timeout: SETTLING_MS }).toEqual([])
    const leakedWords = async () => {
      const allowedText = [
        rules().knownTo(userId),
        await device.kept(),
        await device.lostNames(),
      ].join()
      return [...(await device.words())].filter(([word]) => !allowedText.includes(word))
    }
    await expect
      .poll(leakedWords, { message: `${name} has text from a note without access` })
      .toEqual([])
    noteLeaks(device, [...(await device.words()).keys()].join())
  }
  expect([...leaks], 'text that was typed into private notes').toEqual([])
})

/** Fendles that only `shareForAWhile` shares, so that members have time to use them. */
const circles = new Set<string>()

type Device = SharingDevice & {
  email: string
  session: string
  url: string
  connection: Connection
}
type Connection = Awaited<ReturnType<typeof openTestProxy>>

async function differences(device: Device, rules: ShareRules): Promise<string[]> {
  const { db, userId, name } = device
  const readRows = async (sql: Sql) =>
    (await db.getAll<{ row: string }>(Sql`SELECT DISTINCT ${sql}`)).map(({ row }) => row).sort()
  const unsent = (await device.unsent()).length + (await device.unsentWords())
  const actual = {
    unsent: [String(unsent)],
    notes: await readRows(Sql`concat_ws(' ', n.id, role, content) AS row FROM shared_note_copies n
      LEFT JOIN shared_note_access a ON a.id = n.id`),
    access: await readRows(Sql`id AS row FROM shared_note_access`),
    fendles: await readRows(Sql`fendle_id || ' ' || role AS row FROM shared_fendle_copies
      LEFT JOIN shared_fendle_access USING (fendle_id)`),
  }
  const notes = rules.notesFor(userId)
  const expected = {
    unsent: ['0'],
    notes: notes.map(({ id, role, content }) => `${id} ${role} ${content}`).sort(),
    access: notes.map(({ id }) => id).sort(),
    fendles: rules
      .fendlesFor(userId)
      .map(({ id, role }) => `${id} ${role}`)
      .sort(),
  }
  return (Object.keys(expected) as (keyof typeof expected)[]).flatMap((part) =>
    JSON.stringify(actual[part]) === JSON.stringify(expected[part])
      ? []
      : `${name}: ${part} ${actual[part].join()} instead of ${expected[part].join()}`,
  )
}

/** Creates three accounts and signs them in, before the server starts. */
async function openPeople(dataFolder: string) {
  const context = openContext({ ...readSettings({}), dataFolder })
  const people = ['nora', 'elias', 'mia'].map((name) => {
    const email = `${name}@example.test`
    const { userId } = openAccount(context, { email, name, passwordHash: null })
    const session = context.sessions.start(userId)
    return {
      name,
      email,
      userId,
      session,
      filedOnce: new Set<NoteId>(),
      secrets: new Set<string>(),
      merges: suggestMerges(accountRows(context.db, userId)),
    }
  })
  context.db.close()
  return people
}

function suggestMerges(rows: AccountRows): Device['merges'] {
  return Array.from({ length: 100 }, () => {
    const [id, noteIds]: [string, [NoteId, NoteId]] = [newId(), [newId(), newId()]]
    const [primary_item_id, candidate_item_id] = noteIds
    const now = isoNow()
    const both = { primary_item_id, candidate_item_id, created_at: now, updated_at: now }
    rows.insert(merge_suggestions, { id, ...both, status: 'pending' })
    return { id, noteIds }
  })
}

async function headersOf(url: string, session: string): Promise<Record<string, string>> {
  const answer = await fetch(url + paths.auth.token, {
    method: 'POST',
    headers: JSON_BODY,
    body: JSON.stringify({ session }),
  })
  const { token } = await answer.json()
  return { authorization: `Bearer ${token}` }
}

const anyOf = <T>(list: readonly T[]): T => at(list, Math.floor(list.length * Math.random()))

/** Ignores expected errors: what a device shows can be outdated when somebody acts on it, and connections break. */
async function tryTo(action: () => Promise<unknown>): Promise<void> {
  try {
    await action()
  } catch (error) {
    const isExpected =
      error instanceof FendleRuleError ||
      error instanceof NotePageRuleError ||
      error instanceof TaskRuleError ||
      error instanceof WriteContractError ||
      error instanceof OriginalUnavailableError ||
      error instanceof TypeError
    if (!isExpected) throw error
  }
}

/** Invites somebody, or changes or ends a share, possibly while its member is typing. */
async function shareAtRandom(owner: Device, devices: readonly Device[]): Promise<void> {
  const member = anyOf(devices.filter(({ userId }) => userId !== owner.userId))
  const role = Math.random() < 0.7 ? 'editor' : 'reader'
  const { restore, share: pathOf, leave } = paths.sharing
  const chance = Math.random()
  if (chance < 0.5) {
    const target = await anyTarget(owner)
    if (!target) return
    await invite(owner, target, { member, role })
    // Others accept later, together with the next invitation.
    if (Math.random() < 0.7) await acceptAll(member)
    return
  }
  const byMe = sharedByMeSchema.parse(await ask(owner, paths.sharing.byMe))
  const open = [
    ...byMe.notes.map(({ id, shares }) => ({ kind: 'note', id, shares }) as const),
    ...byMe.fendles.map(({ id, shares }) => ({ kind: 'fendle', id, shares }) as const),
  ].filter(({ id }) => !circles.has(id))
  if (open.length === 0) return
  const target = anyOf(open)
  const { kind, id, shares: all } = target
  const active = all.filter(({ state }) => state === 'active')
  if (active.length === 0) return
  const share = anyOf(active)
  const writer = devices.find(({ userId }) => userId === share.acceptedUserId)
  const note = kind === 'note' ? id : await writer?.anySharedNote()
  const isOffline = Math.random() < 0.5
  if (isOffline) writer?.connection.cut()
  const typing = writer && note ? tryTo(() => writer.type(note)) : null
  await sleep(300 * Math.random())
  const { revision } = share
  if (chance < 0.6) await ask(owner, pathOf(kind, id, share.id), { revision, role }, 'PATCH')
  else if (chance < 0.75) {
    const ended = shareSchema.parse(
      await ask(owner, pathOf(kind, id, share.id), { revision }, 'DELETE'),
    )
    if (Math.random() < 0.5) await ask(owner, restore(kind, id), { shares: [ended] })
  } else if (chance < 0.85 && writer) {
    await ask(writer, leave(kind, id), { notes: Math.random() < 0.5 ? 'keep' : 'take' })
    if (Math.random() < 0.5) await shareWith(owner, target, { member: writer, role })
  } else {
    const undo = await stopSharing(owner, { kind, id })
    if (Math.random() < 0.5) await undo()
  }
  await typing
  if (isOffline) writer?.connection.restore()
}

function restoreFendle(
  owner: Device,
  fendle: FendleId,
  members: readonly { userId: AccountId }[],
): Promise<void> {
  const told = members.map(({ userId }) => userId)
  return restoreDeletedFendle({ ...owner, send: owner.untilSent }, fendle, async (id, body) =>
    ask(owner, paths.fendle.restore(id), { ...body, told }),
  )
}

/** Ways to take members' notes off a fendle (`inner`). Each returns a function that undoes it, or null if it failed. */
const WAYS_TO_TAKE_OFF = [
  ({ owner, outer }) => stopSharing(owner, { kind: 'fendle', id: outer }),
  async ({ owner, inner, outer }) => {
    await owner.write(moveFendle, { fendleId: inner, parentId: null })
    return () => owner.write(moveFendle, { fendleId: inner, parentId: outer })
  },
  async ({ owner, inner, members }) => {
    await owner.write(deleteFendle, inner)
    return () => restoreFendle(owner, inner, members)
  },
  ({ owner, inner, noteCount }) => untilTrue(() => owner.takeOffTheirs(inner, noteCount)),
] satisfies ((circle: {
  owner: Device
  outer: FendleId
  inner: FendleId
  members: readonly Device[]
  noteCount: number
}) => Promise<(() => Promise<unknown>) | null>)[]

/** Shares a fendle, and takes the members' notes off it for a while. Meanwhile, the members add secrets to them. */
async function shareForAWhile(
  owner: Device,
  outer: FendleId,
  members: readonly Device[],
): Promise<void> {
  const inner = await owner.write(createFendle, { name: `w${newId()}`, parentId: outer })
  circles.add(inner)
  const fendle = { kind: 'fendle', id: outer } as const
  for (const member of members) await shareWith(owner, fendle, { member, role: 'editor' })
  const written = new Map<Device, NoteId>()
  for (const member of members) {
    const noteId = await untilTrue(() => member.writeFor(inner))
    if (noteId) written.set(member, noteId)
  }
  const noteCount = written.size
  const undo = await anyOf(WAYS_TO_TAKE_OFF)({ owner, outer, inner, members, noteCount })
  if (!undo) return
  for (const [member, noteId] of written) {
    await sleep(500 * Math.random())
    // Half of the secrets reach the server after the undo.
    const isOffline = Math.random() < 0.5
    if (!(await untilTrue(() => member.isPrivate(noteId)))) continue
    if (isOffline) member.connection.cut()
    await untilTrue(() => member.addSecret(noteId))
  }
  await tryTo(undo)
  for (const member of members) member.connection.restore()
}

async function duplicate(device: Device): Promise<void> {
  const original = await (Math.random() < 0.5 ? device.anyOwnNote() : device.anySharedNote())
  if (!original) return
  const [id, word]: [NoteId, string] = [newId(), `w${newId()}`]
  await ask(device, paths.note.duplicate(original), { id, title: null, content: word })
  device.typed.push({ word, noteId: id })
}

async function deleteForAWhile(owner: Device, people: readonly { userId: AccountId }[]) {
  const fendle = await owner.anyOwnFendle()
  if (!fendle || circles.has(fendle)) return
  await owner.write(deleteFendle, fendle)
  await sleep(3000 * Math.random())
  await restoreFendle(owner, fendle, people)
}

/** Returns a function that undoes it. */
async function stopSharing(
  owner: Device,
  { kind, id }: Pick<ShareTarget, 'kind' | 'id'>,
): Promise<() => Promise<void>> {
  const { shares, stop, restore } = paths.sharing
  const { access } = shareListingSchema.parse(await ask(owner, shares(kind, id)))
  const stopped = await ask(owner, stop(kind, id), { accessRevision: access.accessRevision })
  const { removed, endingId } = stoppedSharingSchema.parse(stopped)
  return () => ask(owner, restore(kind, id), { shares: removed, endingId })
}

async function shareWith(
  owner: Device,
  target: ShareTarget,
  invitation: { member: Device; role: MemberRole },
): Promise<void> {
  await invite(owner, target, invitation)
  await acceptAll(invitation.member)
}

async function invite(
  owner: Device,
  { kind, id }: ShareTarget,
  { member, role }: { member: Device; role: MemberRole },
): Promise<void> {
  await ask(owner, paths.sharing.shares(kind, id), { email: member.email, role })
}

async function acceptAll(member: Device): Promise<void> {
  const invitations = `${paths.sharing.invitations}?fendles=1`
  const waiting = invitationsSchema.parse(await ask(member, invitations))
  for (const kind of ['note', 'fendle'] as const) {
    for (const { share } of waiting[`${kind}s`]) {
      const path = paths.sharing.acceptInvitation(kind, share.id)
      await ask(member, path, { revision: share.revision })
    }
  }
}

async function anyTarget(owner: Device): Promise<ShareTarget | null> {
  if (Math.random() < 0.3) {
    const id = await owner.anyOwnNote()
    return id && { kind: 'note', id }
  }
  const id = await owner.anyOwnFendle()
  return id && !circles.has(id) ? { kind: 'fendle', id } : null
}

/**
 * Repeats a request until the server answers. If the server refuses, because another change came first, this throws the
 * same error as a broken connection, which `tryTo` ignores.
 */
async function ask(device: Device, path: string, body?: object, method = body ? 'POST' : 'GET') {
  const request = async () => {
    const headers = { ...(await headersOf(device.url, device.session)), ...JSON_BODY }
    return fetch(device.url + path, { method, headers, body: body && JSON.stringify(body) })
  }
  const answer = await vi.waitFor(request, { timeout: 30_000, interval: 200 })
  if (!answer.ok) throw new TypeError(`${answer.status} ${path}`)
  return answer.json()
}
