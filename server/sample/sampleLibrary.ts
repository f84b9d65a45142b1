import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { SYNC_PUSH_MAX_OPS } from '@fendles/core/ids/limits'
import { paths } from '@fendles/core/wire/paths'
import { personSchema } from '@fendles/core/wire/person'
import { pushResponseSchema } from '@fendles/core/wire/push'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { saveFileText } from '../files/reading/readFileText'
import { openAccount } from '../people/accounts'
import type { Person } from '../people/people'
import { type Ask, sessionClient } from '../people/sessionClient'
import type { RunningServer } from '../startServer'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { eliasLibrary } from './library/elias'
import { noraLibrary } from './library/nora'
import { sampleClock } from './sampleClock'
import { sampleId, sampleNoteId, sampleOperations } from './sampleOperations'
import type { SampleFendle, SampleNote } from './sampleTypes'
import { sendRecording } from './sendRecording'

const PICTURES = join(import.meta.dirname, 'pictures')
const PICTURE_SIZE = { width: 960, height: 720 }

/**
 * Puts Nora, whose library is full, and her husband Elias on a server, and gives Nora. Where they
 * are already, their libraries stay as they are.
 */
export async function makeSampleLibrary(server: RunningServer, now = new Date()): Promise<Person> {
  const nora = { email: 'nora@example.org', name: 'Nora Lindholm', library: noraLibrary }
  const elias = { email: 'elias@example.org', name: 'Elias Lindholm', library: eliasLibrary }
  await fillLibrary(server, elias, now)
  return fillLibrary(server, nora, now)
}

type SamplePerson = { email: string; name: string; library: SampleFendle[] }

async function fillLibrary(
  server: RunningServer,
  { email, name, library }: SamplePerson,
  now: Date,
): Promise<Person> {
  const { people, sessions } = server.context
  const zone = getDeviceTimezone()
  const person =
    people.byEmail(email) ?? openAccount(server.context, { email, name, passwordHash: null })
  const session = sessions.start(person.userId)
  const { ask } = sessionClient(server, session)
  const { thirdPartyAiConsent } = personSchema.parse(await (await ask(paths.me.person)).json())
  if (thirdPartyAiConsent === null) {
    const site = `${server.url}/sample-site`
    await pushAll(ask, sampleOperations(library, { clock: sampleClock(now, zone), site }))
    const rows = accountRows(server.context.db, person.userId)
    for (const note of notesOf(library)) {
      await sendPictures(rows, ask, note)
      await sendRecording(rows, ask, note)
    }
    // Last, because it tells the next start that the library is whole.
    const settings = { thirdPartyAiConsent: 'allowed', timezone: zone, locale: 'en' }
    await ask(paths.me.person, { method: 'PATCH', body: settings })
  }
  sessions.end(session)
  return person
}

async function pushAll(ask: Ask, ops: ReturnType<typeof sampleOperations>): Promise<void> {
  for (let start = 0; start < ops.length; start += SYNC_PUSH_MAX_OPS) {
    const body = { ops: ops.slice(start, start + SYNC_PUSH_MAX_OPS) }
    const answer = await ask(paths.sync.push, { method: 'POST', body })
    const { results } = pushResponseSchema.parse(await answer.json())
    const refused = results.find(({ result }) => result !== 'applied')
    if (!refused) continue
    const op = JSON.stringify(ops.find(({ opId }) => opId === refused.opId))
    throw new Error(`The sample library was refused: ${refused.message ?? refused.code}\n${op}`)
  }
}

function notesOf(library: SampleFendle[]): SampleNote[] {
  return library.flatMap(({ holds = [], fendles = [] }) => [
    ...holds.filter((entry) => 'note' in entry),
    ...notesOf(fendles),
  ])
}

async function sendPictures(
  rows: AccountRows,
  ask: Ask,
  { note, pictures = [] }: SampleNote,
): Promise<void> {
  const noteId = sampleNoteId(note)
  for (const [file, description] of pictures) {
    const bytes = await readFile(join(PICTURES, `${file}.webp`))
    const picture = { kind: 'image', mime: 'image/webp', byteSize: bytes.length, inline: false }
    const addedAt = new Date().toISOString()
    const details = { id: sampleId(`picture ${file}`), filename: `${file}.webp`, description }
    const body = { ...picture, ...PICTURE_SIZE, ...details, addedAt }
    const answer = await ask(paths.files.upload(noteId), { method: 'POST', body })
    const { uploadUrl } = createAttachmentUploadResponseSchema.parse(await answer.json())
    if (!uploadUrl) continue
    const sent = await fetch(uploadUrl, { method: 'PUT', body: bytes })
    if (!sent.ok) throw new Error(`The picture “${file}” was refused: ${await sent.text()}`)
    // Nothing is written in them, and to find that out takes the machine minutes.
    saveFileText(rows, { id: details.id, noteId }, {})
  }
}
