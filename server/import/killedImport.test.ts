import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { latestImportResponseSchema, pairingCodeSchema } from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { signUpInFolder, startServerProcess } from '../trust/testServerProcess'
import { upload } from './testImporter'

const NOTES = 6000
const KILLS = 3

test('imports each note once although the server is killed during the import', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-import-'))
  const { userId, headers } = await signUpInFolder(folder)
  let server = await startServerProcess(folder)
  onTestFinished(async () => {
    await server.kill()
    await rm(folder, { recursive: true })
  })
  const ask = async (path: string, body?: object) => {
    const method = body ? 'POST' : 'GET'
    const answer = await fetch(server.url + path, { method, headers, body: JSON.stringify(body) })
    return answer.json()
  }
  const latest = async () => latestImportResponseSchema.parse(await ask(paths.imports.latest))

  const sent = Array.from({ length: NOTES }, (_, n) => ({
    // Each text comes from three folders.
    text: `Note ${n % (NOTES / 3)}`,
    folder: `${n % 7}/a`,
  }))
  const { code } = pairingCodeSchema.parse(await ask(paths.imports.pairingCodes, {}))
  // Kill the server during an upload. Nothing may be stored, and the pairing code must stay valid.
  const first = upload(server, { code, notes: sent }).catch(() => null)
  await sleep(60)
  await server.kill()
  await first
  server = await startServerProcess(folder, Number(new URL(server.url).port))
  expect(await latest()).toBeNull()
  expect((await upload(server, { code, notes: sent })).status).toBe(200)

  const id = (await latest())?.id ?? ''
  await ask(paths.imports.commit(id), { folderCategories: true })
  let imported = 0
  for (let kill = 0; kill < KILLS; kill++) {
    const before = imported
    const countImported = async () => {
      imported = (await latest())?.counts.imported ?? 0
      return imported
    }
    await expect.poll(countImported, { interval: 5 }).toBeGreaterThan(before)
    await server.kill()
    server = await startServerProcess(folder, Number(new URL(server.url).port))
  }
  // Makes sure that the last kill interrupted the import.
  expect(imported).toBeLessThan(NOTES)
  await expect.poll(async () => (await latest())?.status).toBe('completed')

  const db = openDatabase(folder)
  const rows = accountRows(db, userId)
  const texts = rows.where(notes, Sql`TRUE`).map(({ content }) => content)
  expect(texts.sort()).toEqual(sent.map(({ text }) => text).sort())
  expect(rows.where(noteFilings, Sql`TRUE`)).toHaveLength(NOTES)
  // The Inbox, the folders 0 to 6, and a folder "a" in each of these seven.
  expect(rows.where(fendles, Sql`TRUE`)).toHaveLength(15)
  db.close()
})
