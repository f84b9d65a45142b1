import { noteRow } from '../client/database/testRows'
import { createUploader } from '../client/upload/createUploader'
import { createFetchPushApi } from '../client/upload/pushApi'
import { shareCaptureOrder } from '../client/upload/shareCaptureOrder'
import { makeNote } from '../client/writes/notes/makeNote'
import { settleTaskAction, taskActionOrder } from '../client/writes/tasks/taskActionUpload'
import { newId } from '../core/ids/recordId'
import { insertSql } from '../core/schema/insertSql'
import { notes } from '../core/schema/notes'
import { storedValues } from '../core/schema/storedValues'
import { transaction } from '../server/storage/database'
import { openTestDevice } from '../server/testDevice'
import { startTestServer } from '../server/testServer'
import { median } from './median'
import { reportRatio } from './reportRatio'
import { timeOf } from './timeOf'

const CHANGES = 1000
const ROUNDS = 9

const server = await startTestServer({ refuseUnknownFields: false })
const person = await server.person('anna')
const device = await openTestDevice(server, person, 'phone')
const uploader = createUploader({
  db: device.db,
  api: createFetchPushApi({ baseUrl: server.url, getHeaders: person.getHeaders }),
  holdRules: [shareCaptureOrder, taskActionOrder],
  settleSteps: [settleTaskAction],
})

const sending: number[] = []
const inserting: number[] = []
for (let round = 0; round < ROUNDS; round++) {
  for (let change = 0; change < CHANGES; change++) await device.write(makeNote, newNote())
  sending.push(await timeOf(() => uploader.uploadMain()))
  inserting.push(await timeOf(insertNotes))
}
const arrived = server.count(notes)
if (arrived !== 2 * CHANGES * ROUNDS) throw new Error(`Only ${arrived} notes are on the server.`)
reportRatio('sending queued notes, against inserting them at the server', [
  median(sending),
  median(inserting),
])
await device.close()
await server.stop()

function newNote() {
  const id = newId()
  return noteRow({ id, user_id: person.userId, content: `A note with a few words, and ${id}.` })
}

function insertNotes(): void {
  const { db } = server.context
  const columns = ['account', ...storedValues(notes, newNote()).keys()]
  const insert = db.prepare(insertSql(notes.name, columns))
  transaction(db, () => {
    for (let change = 0; change < CHANGES; change++) {
      insert.run(person.userId, ...storedValues(notes, newNote()).values())
    }
  })
}
