import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import {
  importBatchResponseSchema,
  latestImportResponseSchema,
  openImportsResponseSchema,
  pairingCodeSchema,
  type UploadedNote,
} from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import { expect } from 'vitest'
import { openTestAccount } from '../operations/testAccount'
import type { TestServer } from '../testServer'

export function upload(server: { url: string }, body: object | string): Promise<Response> {
  const text = typeof body === 'string' ? body : JSON.stringify(body)
  return fetch(server.url + paths.imports.upload, { method: 'POST', body: text })
}

export async function openImporter(server: TestServer) {
  const account = await openTestAccount(server)
  const { ask, rows } = account
  const read = async (path: string) => (await ask(path)).json()

  async function newCode() {
    const answer = await ask(paths.imports.pairingCodes, { method: 'POST' })
    return pairingCodeSchema.parse(await answer.json())
  }

  async function latest() {
    return latestImportResponseSchema.parse(await read(paths.imports.latest))
  }

  async function batch(id: string) {
    return importBatchResponseSchema.parse(await read(paths.imports.batch(id)))
  }

  async function importEnded(id: string): Promise<void> {
    const statusOf = async () => (await batch(id)).batch.status
    await expect.poll(statusOf).toMatch(/completed|failed/)
  }

  return {
    ...account,
    newCode,
    importEnded,
    latest,
    open: async () => openImportsResponseSchema.parse(await read(paths.imports.open)),
    batch,
    /** Uploads notes with a new pairing code. Returns the id of their import. */
    async receive(...sent: UploadedNote[]): Promise<string> {
      const { code } = await newCode()
      const answer = await upload(server, { code, notes: sent })
      expect([answer.status, await answer.text()]).toEqual([200, '{}'])
      return (await latest())?.id ?? ''
    },
    async commit(id: string, folderCategories = true): Promise<number> {
      const options = { method: 'POST', body: { folderCategories } }
      return (await ask(paths.imports.commit(id), options)).status
    },
    async imported(id: string) {
      await importEnded(id)
      return rows.where(notes, Sql`"import_id" = ? AND "deleted_at" IS NULL`, id)
    },
  }
}
