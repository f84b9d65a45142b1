import { setTimeout } from 'node:timers/promises'
import { noteRow } from '../client/database/testRows'
import { createUploader } from '../client/upload/createUploader'
import { createFetchPushApi } from '../client/upload/pushApi'
import { makeNote } from '../client/writes/notes/makeNote'
import { newId } from '../core/ids/recordId'
import { paths } from '../core/wire/paths'
import { openImporter } from '../server/import/testImporter'
import { openTestDevice } from '../server/testDevice'
import { startTestServer } from '../server/testServer'
import { median } from './median'
import { reportRatio } from './reportRatio'

const NOTES = 5000
const ROUNDS = 3

const server = await startTestServer({ refuseUnknownFields: false })
const others = await server.person('others')
const importing: number[] = []
const pushing: number[] = []
const waits: number[] = []
for (let round = 0; round < ROUNDS; round++) {
  const texts = Array.from({ length: NOTES }, () => `A note with a few words, and ${newId()}.`)

  const writer = await server.person(`writer ${round}`)
  const device = await openTestDevice(server, writer, `phone ${round}`)
  for (const content of texts) {
    await device.write(makeNote, noteRow({ id: newId(), user_id: writer.userId, content }))
  }
  const api = createFetchPushApi({ baseUrl: server.url, getHeaders: writer.getHeaders })
  const uploader = createUploader({ db: device.db, api, holdRules: [], settleSteps: [] })
  pushing.push(await timeOf(() => uploader.uploadMain()))
  await device.close()

  const reader = await openImporter(server)
  const id = await reader.receive(...texts.map((text) => ({ text })))
  let isOver = false
  const asking = askMeanwhile(() => isOver)
  importing.push(
    await timeOf(async () => {
      await reader.commit(id)
      while ((await reader.latest())?.status !== 'completed') await setTimeout(20)
    }),
  )
  isOver = true
  await asking
}
reportRatio(`importing ${NOTES} notes, against a device that pushes them`, [
  median(importing),
  median(pushing),
])
console.log(`Others waited ${Math.max(...waits).toFixed(0)} ms for an answer at most.`)
await server.stop()

async function askMeanwhile(isOver: () => boolean): Promise<void> {
  while (!isOver()) {
    waits.push(await timeOf(async () => (await others.ask(paths.me.person)).json()))
    await setTimeout(5)
  }
}

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const started = performance.now()
  await work()
  return performance.now() - started
}
