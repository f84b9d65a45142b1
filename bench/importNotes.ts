import { setTimeout } from 'node:timers/promises'
import { noteRow } from '../client/database/testRows'
import { createUploader } from '../client/upload/createUploader'
import { createFetchPushApi } from '../client/upload/pushApi'
import { makeNote } from '../client/writes/notes/makeNote'
import { newId } from '../core/ids/recordId'
import { notes } from '../core/schema/notes'
import { openImporter } from '../server/import/testImporter'
import { openTestDevice } from '../server/testDevice'
import { startTestServer, type TestServer } from '../server/testServer'
import { median } from './median'
import { reportRatio } from './reportRatio'
import { timeOf } from './timeOf'
import { watchOthers } from './watchOthers'

const NOTES = 5000
const ROUNDS = 3

const importing: number[] = []
const pushing: number[] = []
const waits: number[] = []
for (let round = 0; round < ROUNDS; round++) {
  const texts = Array.from({ length: NOTES }, () => `A note with a few words, and ${newId()}.`)
  pushing.push(await onNewServer((server) => push(server, texts)))
  importing.push(await onNewServer((server) => importAll(server, texts)))
}
reportRatio(`importing ${NOTES} notes, against a device that pushes them`, [
  median(importing),
  median(pushing),
])
console.log(`the longest that another request took meanwhile: ${Math.max(...waits).toFixed(0)} ms`)

/** Starts a new server for each measurement, because the previous one is still busy with its new notes. */
async function onNewServer(measure: (server: TestServer) => Promise<number>): Promise<number> {
  const server = await startTestServer({ refuseUnknownFields: false })
  return measure(server).finally(() => server.stop())
}

async function push(server: TestServer, texts: readonly string[]): Promise<number> {
  const writer = await server.person('writer')
  const device = await openTestDevice(server, writer, 'phone')
  for (const content of texts) {
    await device.write(makeNote, noteRow({ id: newId(), user_id: writer.userId, content }))
  }
  const api = createFetchPushApi({ baseUrl: server.url, getHeaders: writer.getHeaders })
  const uploader = createUploader({ db: device.db, api, holdRules: [], settleSteps: [] })
  const time = await timeOf(() => uploader.uploadMain())
  checkNotes(server)
  await device.close()
  return time
}

async function importAll(server: TestServer, texts: readonly string[]): Promise<number> {
  const importer = await openImporter(server)
  const id = await importer.receive(...texts.map((text) => ({ text })))
  const otherPerson = await server.person('others')
  const longestWait = watchOthers({ url: server.url, headers: await otherPerson.getHeaders() })
  const time = await timeOf(async () => {
    await importer.commit(id)
    while ((await importer.latest())?.status !== 'completed') await setTimeout(20)
  })
  checkNotes(server)
  waits.push(await longestWait())
  return time
}

function checkNotes(server: TestServer): void {
  const count = server.count(notes)
  if (count !== NOTES) throw new Error(`${count} notes arrived instead of ${NOTES}.`)
}
