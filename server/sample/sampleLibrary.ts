import { isoNow } from '@fendles/core/dates/rowTime'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { SYNC_PUSH_MAX_OPS } from '@fendles/core/ids/limits'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { recordOf } from '@fendles/core/values/recordOf'
import { paths } from '@fendles/core/wire/paths'
import { personSchema } from '@fendles/core/wire/person'
import { pushResponseSchema } from '@fendles/core/wire/push'
import { openAccount } from '../people/accounts'
import type { Person } from '../people/people'
import { type Ask, sessionClient } from '../people/sessionClient'
import type { RunningServer } from '../startServer'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { cookRecipe } from './cookRecipe'
import { fillShoppingList } from './fillShoppingList'
import { keepPictures } from './keepPictures'
import { eliasLibrary } from './library/elias'
import { noraLibrary } from './library/nora'
import { phoneCalendarOperations } from './phoneCalendar'
import { readRecipes } from './readRecipes'
import { sampleClock } from './sampleClock'
import { entriesOf, thingsOf } from './sampleEntries'
import { sampleNoteId, sampleOperations, sampleThingId } from './sampleOperations'
import type { SampleFendle, SampleNote } from './sampleTypes'
import { sendFiles } from './sendFiles'
import { sendRecording } from './sendRecording'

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
    const clock = sampleClock(now, zone)
    const { publicUrl, dataFolder } = server.context.settings
    const pictures = `${publicUrl}/files/pictures`
    const site = `${server.url}/sample-site`
    await pushAll(ask, sampleOperations(library, { clock, site, pictures }))
    const rows = accountRows(server.context.db, person.userId)
    for (const note of entriesOf(library)) {
      if (!('note' in note)) continue
      await sendFiles(rows, ask, note)
      await sendRecording(rows, ask, note)
      makeOwnPage(rows, note, site)
      await readRecipes(rows, server.context.recipes, note)
      if (note.page) cookRecipe(rows, note.page, clock)
    }
    for (const thing of thingsOf(library)) await keepPictures(rows, dataFolder, thing)
    if (library === noraLibrary) {
      await fillShoppingList(rows, (ops) => pushAll(ask, ops))
      await pushAll(ask, phoneCalendarOperations(clock))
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

/**
 * No device can say that a thing is the page of a note: the server knows that by itself, as long as the
 * note has the link that it is from.
 */
function makeOwnPage(rows: AccountRows, { note, page }: SampleNote, site: string): void {
  if (!page) return
  const noteId = sampleNoteId(note)
  const link = pairId(noteId, sampleThingId(page))
  rows.update(thingLinks, link, { created_by: 'llm', found_in: 'source' })
  const { sourceUrl, url } = recordOf(page.attributes)
  rows.save(note_sources, {
    id: noteId,
    item_id: noteId,
    kind: 'website',
    platform: 'web',
    url: String(sourceUrl ?? url).replace('{site}', site),
    read_status: 'reading',
    created_at: isoNow(),
    updated_at: isoNow(),
  })
}
