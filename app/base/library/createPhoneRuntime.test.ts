import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { StorageUnavailableError } from '@fendles/client/database/storageErrors'
import { testPlatform } from '@fendles/client/database/testLibrary'
import { noteRow } from '@fendles/client/database/testRows'
import { testFileStorage } from '@fendles/client/files/testFiles'
import { testOlderLibrary, writeOlderLibrary } from '@fendles/client/library/older/testOlderLibrary'
import { TypingNotSavedError } from '@fendles/client/note-text/typingNotSavedError'
import { databaseFileName } from '@fendles/client/schema/libraryFile'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PhoneFacts } from '../platform/device-storage/createPhoneFacts'
import { createPhoneRuntime, type PhoneRuntime, type RuntimePorts } from './createPhoneRuntime'
import { createLibraryRegistry } from './libraryRegistry'
import { phoneClient, phoneClientIfOpen, requireSameAccount } from './phoneClient'
import { phoneSessionDeps } from './phoneSessionDeps'
import { ClearRefusedError } from './removeLibrary'
import { createUnfinishedClearing } from './unfinishedClearing'

const ACCOUNTS = {
  ana: idFrom<AccountId>('0198c0de-0000-7000-8000-00000000000a'),
  ben: idFrom<AccountId>('b'),
}
type Person = keyof typeof ACCOUNTS

let folder: string
let ports: RuntimePorts
let runtime: PhoneRuntime
let askForToken: () => Promise<Response>
let signedIn: Person

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-phone-'))
  askForToken = online
  const facts = new Map<string, string>()
  const store: PhoneFacts = {
    get: (name) => facts.get(name) ?? null,
    set: (name, value) => facts.set(name, value),
    remove: (name) => facts.delete(name),
  }
  ports = {
    platform: testPlatform(folder),
    fileStorage: testFileStorage(folder),
    api: {
      baseUrl: 'http://server.test',
      getHeaders: async () => ({}),
      fetch: async (url) => (String(url).endsWith('/token') ? askForToken() : offline()),
    },
    network: { isOnline: () => true, subscribe: () => () => {} },
    copies: createLibraryRegistry(store),
    unfinishedClearing: createUnfinishedClearing(store),
    olderLibrary: testOlderLibrary(folder),
    jobs: [],
    closingSteps: [],
    signOut: async () => {},
    finishSignOut: async () => {},
    emailAddress: () => `${signedIn}@example.test`,
    onError: () => {},
  }
  runtime = createPhoneRuntime(ports)
})
afterEach(async () => {
  await runtime.start(null)
  await rm(folder, { recursive: true })
})

const online = async () =>
  Response.json({
    token: 'test',
    endpoint: 'http://stream.test',
    userId: ACCOUNTS[signedIn],
    expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
  })
const offline = () => Promise.reject(new TypeError('fetch failed'))
const refused = async () => Response.json({ error: 'signed_out' }, { status: 401 })

function signIn(person: Person): Promise<void> {
  signedIn = person
  return runtime.start(idFrom(person))
}

async function addNote(ctx: WriteContext, content: string): Promise<void> {
  const id = ctx.newId()
  await ctx.insert(notes, noteRow({ id, content, user_id: ctx.userId }))
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload: { content } })
}

const write = (content: string) => phoneClient().write(addNote, content)
const notesHere = () => phoneClient().db.getAll(Sql`SELECT content FROM items`)
const hasFile = async (person: Person) =>
  (await readdir(folder)).includes(databaseFileName(ACCOUNTS[person]))
const trouble = () => {
  const state = runtime.getState()
  return state.kind === 'trouble' ? state.trouble : null
}

test('offers to bring along the library of a lost account with the same address', async () => {
  await signIn('ana')
  await write('Soup')
  const path = 'attachments/soup.png'
  await phoneClient().files.write(path, new Uint8Array(3))
  await runtime.start(null)
  ports.emailAddress = () => 'Ana@example.test'
  await signIn('ben')
  expect(trouble()?.choices).toEqual(['bring_along', 'delete_others', 'sign_out'])
  await runtime.take('bring_along')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])
  expect(await phoneClient().files.size(path)).toBe(3)
  expect(await hasFile('ana')).toBe(false)
})

test('needs the network for the first sign-in, but not for later ones', async () => {
  askForToken = offline
  await signIn('ana')
  expect(trouble()).toMatchObject({
    body: expect.stringContaining('needs the internet'),
    choices: ['try_again', 'sign_out'],
  })

  askForToken = online
  await runtime.take('try_again')
  await write('Soup')
  await runtime.start(null)
  expect(phoneClientIfOpen()).toBeNull()

  askForToken = offline
  await signIn('ana')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])

  await runtime.start(null)
  // A library file from an earlier version of the app opens offline too.
  const older = databaseFileName(ACCOUNTS.ana, 23)
  await ports.platform.renameDatabaseFile(databaseFileName(ACCOUNTS.ana), older)
  await signIn('ana')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])
})

test('offers to sign out if the server has ended the session', async () => {
  await signIn('ana')
  await runtime.start(null)
  askForToken = refused
  await signIn('ana')
  await expect.poll(trouble).toMatchObject({ choices: ['sign_out'] })
})

test('deletes another account’s library, unless it has unsent changes', async () => {
  await signIn('ana')
  const anas = phoneClient()
  await signIn('ben')
  expect(runtime.getState()).toMatchObject({ kind: 'open', person: 'ben' })
  expect(() => requireSameAccount(anas)).toThrow('The account changed')
  expect(await hasFile('ana')).toBe(false)
  await expect.poll(() => ports.fileStorage.accounts()).toEqual([])

  await write('Unsent')
  await signIn('ana')
  expect(trouble()).toMatchObject({
    body: expect.stringMatching(/^1 change was made on this phone while another/),
    choices: ['sign_out', 'delete_others'],
  })
  await signIn('ben')
  expect(await notesHere()).toEqual([{ content: 'Unsent' }])

  await signIn('ana')
  await runtime.take('delete_others')
  expect(runtime.getState()).toMatchObject({ kind: 'open', person: 'ana' })
  expect(await hasFile('ben')).toBe(false)
})

test('opens only the second library if two people sign in right after each other', async () => {
  const shown = vi.fn()
  runtime.subscribe(() => shown(runtime.getState()))
  await Promise.all([signIn('ana'), signIn('ben')])
  expect(runtime.getState()).toMatchObject({ kind: 'open', person: 'ben' })
  expect(phoneClient().userId).toBe(ACCOUNTS.ben)
  expect(shown).not.toHaveBeenCalledWith(expect.objectContaining({ person: 'ana' }))
})

test('downloads a damaged library again and keeps the old file', async () => {
  await signIn('ana')
  await runtime.start(null)
  const fileName = databaseFileName(ACCOUNTS.ana)
  await ports.platform.deleteDatabaseFile(fileName)
  await writeFile(join(folder, fileName), 'This is no database, and was never one.'.repeat(200))
  await signIn('ana')
  expect(trouble()).toMatchObject({ choices: ['download_again', 'try_again', 'sign_out'] })
  await runtime.take('download_again')
  expect(await notesHere()).toEqual([])
  expect(await readdir(folder)).toContain(`damaged-${fileName}`)
})

test('reports damage even if the library can still be opened', async () => {
  await signIn('ana')
  await write('Soup '.repeat(2000))
  await runtime.start(null)
  const file = join(folder, databaseFileName(ACCOUNTS.ana))
  const closed = new DatabaseSync(file)
  closed.exec('PRAGMA wal_checkpoint(TRUNCATE)')
  closed.close()
  const bytes = await readFile(file)
  // SQLite stores a long text in a chain of pages. Each page begins with the number of the next, which is overwritten
  // here.
  for (let page = 0; page < bytes.length; page += 4096) {
    const isText = bytes.toString('latin1', page, page + 20).includes('Soup')
    if (isText) bytes.fill(255, page, page + 4)
  }
  await writeFile(file, bytes)

  await signIn('ana')
  await expect.poll(trouble).toMatchObject({ choices: ['download_again', 'try_again', 'sign_out'] })
  await runtime.take('download_again')
  expect(await notesHere()).toEqual([])
})

test('removes nothing if the disk is full', async () => {
  await signIn('ana')
  await write('Soup')
  await runtime.start(null)
  const open = vi.spyOn(ports.platform, 'openDatabase')
  open.mockRejectedValueOnce(new Error('database or disk is full'))
  await signIn('ana')
  expect(trouble()?.body).toMatch('not enough space')
  await runtime.take('try_again')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])
})

test('lets another window take over the library, and takes it back', async () => {
  const open = vi.spyOn(ports.platform, 'openDatabase')
  await signIn('ana')
  await write('Soup')
  open.mock.lastCall?.[0].onWanted?.()
  await expect.poll(trouble).toMatchObject({ choices: ['use_here'] })
  expect(phoneClientIfOpen()).toBeNull()

  const problem = { kind: 'held_by_other_tab', detail: 'It does not answer.' }
  open.mockRejectedValueOnce(new StorageUnavailableError(problem))
  await runtime.take('use_here')
  expect(trouble()).toMatchObject({ choices: ['use_here'] })
  open.mockImplementationOnce((file) => {
    file.onWanted?.() // While it is still opening.
    return testPlatform(folder).openDatabase(file)
  })
  await runtime.take('use_here')
  expect(trouble()).toMatchObject({ choices: ['use_here'] })
  await runtime.take('use_here')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])
})

test('counts unsaved notes and lost notes of others before signing out, but not before an export', async () => {
  await signIn('ana')
  await write('A change')
  const rows = Sql`INSERT INTO client_state (name, value)
    VALUES ('phone-new-note:event', 'Den'), ('lost-shared-text:n1', 'AAA=')`
  await phoneClient().write((ctx: WriteContext) => ctx.tx.execute(rows))
  const deps = phoneSessionDeps(runtime)
  expect(await deps.countEverythingUnsent()).toBe(3)
  expect(await deps.countUnsentChanges()).toBe(1)
})

test('refuses to clear the library if it has more unsent changes than the person was told about', async () => {
  await signIn('ana')
  await write('Told of')
  const deps = phoneSessionDeps(runtime)
  expect(await deps.countEverythingUnsent()).toBe(1)
  await write('Newer')
  await expect(deps.clearLocalDatabase()).rejects.toThrow(ClearRefusedError)
  expect(await notesHere()).toHaveLength(2)

  expect(await deps.countEverythingUnsent()).toBe(2)
  // A full disk doesn't prevent clearing.
  const full = new Error('database or disk is full')
  vi.spyOn(phoneClient(), 'signOut').mockRejectedValueOnce(full)
  await deps.clearLocalDatabase()
  expect(await readdir(folder)).toEqual([])
  expect(ports.copies.forPerson(idFrom('ana'))).toBeNull()
})

test('the next start finishes clearing, but keeps unsent changes', async () => {
  const closeWhileClearing = async () => {
    await runtime.start(null)
    ports.unfinishedClearing.begin()
    runtime = createPhoneRuntime(ports)
    await runtime.start(null)
  }
  await signIn('ana')
  await closeWhileClearing()
  expect(await readdir(folder)).toEqual([])

  await signIn('ana')
  await write('Not sent yet')
  await closeWhileClearing()
  await signIn('ana')
  expect(await notesHere()).toHaveLength(1)
})

test('errors say “Nothing on this phone was removed” only if the phone wasn’t cleared', async () => {
  await signIn('ana')
  askForToken = offline
  ports.signOut = offline
  const deps = phoneSessionDeps(runtime)
  await deps.clearLocalDatabase()
  await deps.reopenIfSignedIn()
  expect(trouble()?.body).toMatch(/open your library this time.*try again\.$/)
  await runtime.take('sign_out')
  expect(trouble()?.body).toMatch(/then sign out again\.$/)

  askForToken = online
  await runtime.take('stay_signed_in')
  await runtime.take('sign_out')
  expect(trouble()?.body).toContain('Nothing on this phone was removed.')
})

test('doesn’t clear the next person’s library', async () => {
  await signIn('ana')
  const deps = phoneSessionDeps(runtime)
  await signIn('ben')
  await expect(deps.clearLocalDatabase()).rejects.toThrow('Another account is open')
  expect(await hasFile('ben')).toBe(true)
})

test('deletes a deleted account’s library and unsent changes, and offers to retry if that fails', async () => {
  await signIn('ana')
  await write('Nobody can send this')
  const remove = vi.spyOn(ports.platform, 'deleteDatabaseFile')
  remove.mockRejectedValueOnce(new Error('The file is busy.'))
  const deps = phoneSessionDeps(runtime)
  await expect(deps.clearLocalDatabase({ accountDeleted: true })).rejects.toThrow('emptied')
  await deps.reopenIfSignedIn()
  expect(trouble()).toMatchObject({ choices: ['remove_again', 'sign_out'] })
  await runtime.take('remove_again')
  expect(await readdir(folder)).toEqual([])
})

test('finishes deleting an account if the response is lost but sync reports the deletion', async () => {
  await signIn('ana')
  const deps = phoneSessionDeps(runtime)
  await runtime.deleteAccount(async () => {
    runtime.tellAccountDeleted()
    await offline()
  })
  await deps.clearLocalDatabase({ accountDeleted: true })
  expect(await readdir(folder)).toEqual([])
})

test('deletes the library after the account was deleted on another device, if the person agrees', async () => {
  await signIn('ana')
  await write('Nobody can send this')
  runtime.tellAccountDeleted()
  expect(trouble()).toMatchObject({ title: 'Your account was deleted', choices: ['remove_again'] })
  expect(await hasFile('ana')).toBe(true)
  const { signOut } = ports
  ports.signOut = offline
  await runtime.take('remove_again')
  expect(await readdir(folder)).toEqual([])
  expect(trouble()).toMatchObject({ labels: { remove_again: 'Sign out' } })
  ports.signOut = signOut
  await runtime.take('remove_again')
  runtime.tellAccountDeleted()
  expect(trouble()).toBeNull()
})

test('keeps the library if signing out fails', async () => {
  ports.signOut = offline
  await signIn('ana')
  await write('Soup')
  await runtime.take('sign_out')
  expect(trouble()).toMatchObject({ choices: ['sign_out', 'stay_signed_in'] })
  await runtime.take('stay_signed_in')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])

  await phoneSessionDeps(runtime).clearSessionState()
  expect(phoneClientIfOpen()).toBeNull()
  await phoneSessionDeps(runtime).reopenIfSignedIn()
  expect(await notesHere()).toEqual([{ content: 'Soup' }])

  await phoneSessionDeps(runtime).clearSessionState()
  await signIn('ana')
  expect(await notesHere()).toEqual([{ content: 'Soup' }])
})

test('doesn’t sign out or clear the phone while typed text can’t be saved', async () => {
  await signIn('ana')
  const client = phoneClient()
  const { id } = await client.write(makeNote, { content: 'Soup' })
  const note = client.openNoteText(id)
  await expect.poll(() => note.doc).not.toBeNull()
  const save = vi.spyOn(client.db, 'writeTransaction')
  save.mockRejectedValue(new Error('database or disk is full'))
  note.doc?.getText('body').insert(0, 'Hot ')
  const { clearSessionState, clearLocalDatabase, countEverythingUnsent } = phoneSessionDeps(runtime)
  await expect(clearSessionState()).rejects.toThrow(TypingNotSavedError)
  await countEverythingUnsent()
  await expect(clearLocalDatabase()).rejects.toThrow(TypingNotSavedError)
  save.mockRestore()
  await clearSessionState()
  await signIn('ana')
  expect(await notesHere()).toEqual([{ content: 'Hot Soup' }])
})

test('runs jobs while a library is open, and cleans up after them', async () => {
  const events: string[] = []
  ports.jobs.push(({ userId }) => {
    events.push(`start ${userId}`)
    return () => events.push('stop')
  })
  ports.closingSteps.push((how) => void events.push(how))
  await signIn('ben')
  await expect.poll(() => events).toEqual(['start b'])
  await runtime.start(null)
  expect(events).toEqual(['start b', 'stop', 'kept'])
})

test('copies the library from before the first release, and deletes it when the phone is cleared', async () => {
  const sync_state = [{ key: 'owner_user_id', value: 'ana' }]
  const items = [{ id: '0198c0de-0000-7000-8000-000000000001', content: 'Older' }]
  const pending_attachments = [{ id: 'lost', upload_status: 'pending', file_path: null }]
  writeOlderLibrary(folder, { sync_state, items, pending_attachments })
  await signIn('ana')
  expect(await notesHere()).toEqual([{ content: 'Older' }])

  const deps = phoneSessionDeps(runtime)
  expect(await deps.countEverythingUnsent()).toBe(1)
  await deps.clearLocalDatabase()
  expect(await readdir(folder)).toEqual([])
})

test('keeps another person’s unsent changes in an older library', async () => {
  const sync_state = [{ key: 'owner_user_id', value: 'ben' }]
  const outbox = [{ op_id: 'op', status: 'pending', entity: 'item', payload: '{}' }]
  writeOlderLibrary(folder, { sync_state, outbox })
  await signIn('ana')
  expect(trouble()).toMatchObject({
    body: expect.stringMatching(/Or continue. It stays on this phone/),
    labels: { leave_others: 'Continue without it' },
  })
  await runtime.take('leave_others')
  expect(runtime.getState()).toMatchObject({ kind: 'open', person: 'ana' })
  await phoneSessionDeps(runtime).clearLocalDatabase()
  expect(await readdir(folder)).toEqual(['fendles.db'])

  await signIn('ben')
  expect(await phoneClient().flush()).toMatchObject({ changes: 0, refusedWords: 0 })
  expect(await phoneClient().db.getAll(Sql`SELECT op_id FROM refused_writes`)).toEqual([
    { op_id: 'op' },
  ])
})

test('opens the library even if an older one can’t be read', async () => {
  await writeFile(join(folder, 'fendles.db'), 'This is no database, and was never one.'.repeat(200))
  await signIn('ana')
  const report = Sql`SELECT value ->> '$.isUnreadable' AS it FROM client_state WHERE name GLOB 'carry-*'`
  expect(await phoneClient().db.getAll(report)).toEqual([{ it: 1 }])
})
