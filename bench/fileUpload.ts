import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createReadStream } from 'node:fs'
import { open } from 'node:fs/promises'
import { createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { fileURLToPath } from 'node:url'
import { Sql } from '@fendles/core/schema/sql'
import { addFile } from '../client/writes/files/addFile'
import { makeNote } from '../client/writes/notes/makeNote'
import { attachmentPath } from '../core/files/filePaths'
import { newId } from '../core/ids/recordId'
import { openTestDevice } from '../server/testDevice'
import { startTestServer } from '../server/testServer'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

const MEGABYTES = 100
const ROUNDS = 9

const server = await startTestServer()
const device = await openTestDevice(server, await server.person('anna'), 'phone')
const { id: noteId } = await device.write(makeNote, { content: 'Videos' })
const byteSize = MEGABYTES * 1024 ** 2
const videos = Array.from({ length: ROUNDS }, () => newVideo())
const bytes = randomBytes(byteSize)
for (const video of videos) await device.files.write(attachmentPath(video), bytes)
const source = fileURLToPath((await device.files.addressOf(attachmentPath(nextVideo()))) ?? '')

// A minimal server that only stores the file and, like the app's server, flushes it to the disk.
const copy = join(server.folder, 'copy')
const bare = createServer(async (incoming, answer) => {
  const file = await open(copy, 'w')
  await pipeline(incoming, file.createWriteStream({ flush: true }))
  answer.end()
})
bare.listen(0, 'localhost')
await once(bare, 'listening')

device.connect()
const times = await mediansInTurn(ROUNDS, [uploadVideo, copyVideo])
reportRatio(`uploading ${MEGABYTES} MB, against copying them to the same machine`, times)
await device.close()
await server.stop()
bare.close()

function newVideo() {
  return { id: newId(), noteId, kind: 'video', mime: 'video/mp4', byteSize } as const
}

function nextVideo() {
  const video = videos.at(-1)
  if (video) return video
  throw new Error('There is no video left to upload.')
}

async function uploadVideo(): Promise<void> {
  const video = nextVideo()
  videos.pop()
  await device.write(addFile, { ...video, name: 'Lake.mp4', inline: false })
  const isStored = () => device.db.get(Sql`SELECT 1 FROM attachments WHERE id = ?`, [video.id])
  while (!(await isStored())) await new Promise((resolve) => setTimeout(resolve, 5))
}

async function copyVideo(): Promise<void> {
  const { port } = bare.address() as AddressInfo
  const headers = { 'content-length': byteSize }
  const sending = request({ port, method: 'PUT', headers })
  const answered = once(sending, 'response')
  await pipeline(createReadStream(source), sending)
  const [answer] = await answered
  answer.resume()
}
