/*
 * Opens the accounts of three sample people and fills their libraries through the running server.
 * Records are first pushed to the sync endpoint as operations, the way a device sends them; later
 * steps write to the account's rows directly and build on what the push created. Storing the
 * consent to third-party AI closes the main part of a filling and marks the library as finished.
 * Nora comes last, so the other two are filled by the time her filling shares the libraries.
 */
import { isoNow } from '@fendles/core/dates/rowTime'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { SYNC_PUSH_MAX_OPS } from '@fendles/core/limits/limits'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { batchesOf } from '@fendles/core/values/batchesOf'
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
import { createSampleConversations } from './createSampleConversations'
import { fillShoppingList } from './fillShoppingList'
import { noraConversations } from './library/conversations'
import { eliasLibrary } from './library/elias'
import { noraLibrary } from './library/nora'
import { phoneCalendarOperations } from './phoneCalendar'
import { readRecipes } from './readRecipes'
import { runSampleLibrarian } from './runSampleLibrarian'
import { sampleClock } from './sampleClock'
import { entriesOf, thingsOf } from './sampleEntries'
import { sampleNoteId, sampleOperations, sampleThingId } from './sampleOperations'
import type { SampleFendle, SampleNote } from './sampleTypes'
import { sendFiles } from './sendFiles'
import { sendOldNotes } from './sendOldNotes'
import { sendRecording } from './sendRecording'
import { shareLibraries } from './shareLibraries'
import { storeSamplePictures } from './storeSamplePictures'

/** Nora has a full library, her husband Elias a small one, and their neighbour Samira only sees what they share. */
export const SAMPLE_PEOPLE = {
  nora: { email: 'nora@example.org', name: 'Nora Lindholm' },
  elias: { email: 'elias@example.org', name: 'Elias Lindholm' },
  samira: { email: 'samira@example.org', name: 'Samira Nasser' },
}

/** Creates the sample people with their libraries, and returns Nora. Existing libraries stay as they are. */
export async function ensureSampleLibrary(
  server: RunningServer,
  now = new Date(),
): Promise<Person> {
  const { context } = server
  // An account that already exists is found by its email address and reused, so a later start
  // works with the same people.
  const open = (person: { email: string; name: string }) =>
    context.people.byEmail(person.email) ?? openAccount(context, { ...person, passwordHash: null })
  const nora = open(SAMPLE_PEOPLE.nora)
  const elias = open(SAMPLE_PEOPLE.elias)
  const samira = open(SAMPLE_PEOPLE.samira)
  // Samira's library is empty, but she still goes through the filling, which stores her consent,
  // time zone and language.
  await fillLibrary(server, { person: samira, library: [] }, now)
  await fillLibrary(server, { person: elias, library: eliasLibrary }, now)
  // Passed as a callback, so that it runs after Nora's rows are written and before her consent is
  // stored. If it throws, the consent stays null and the next start tries again.
  const share = () => shareLibraries(context.db, { nora, elias, samira })
  await fillLibrary(server, { person: nora, library: noraLibrary, share }, now)
  return nora
}

type Filling = { person: Person; library: SampleFendle[]; share?(): void }

async function fillLibrary(
  server: RunningServer,
  { person, library, share }: Filling,
  now: Date,
): Promise<void> {
  const { sessions } = server.context
  const zone = getDeviceTimezone()
  const session = sessions.start(person.userId)
  const { ask } = sessionClient(server, session)
  const { thirdPartyAiConsent } = personSchema.parse(await (await ask(paths.me.person)).json())
  // Null means that no filling has got as far as the consent below. After an interrupted start the
  // whole block runs again. The ids of fendles, notes and things are derived from their names, so
  // the second push names the same records instead of new ones.
  if (thirdPartyAiConsent === null) {
    const clock = sampleClock(now, zone)
    const { lastingUrl, dataFolder } = server.context.settings
    const pictures = `${lastingUrl}/files/pictures`
    const site = `${server.url}/sample-site`
    await pushAll(ask, sampleOperations(library, { clock, site, pictures }))
    const rows = accountRows(server.context.db, person.userId)
    for (const note of entriesOf(library)) {
      if (!('note' in note)) continue
      await sendFiles(rows, ask, note)
      await sendRecording(rows, ask, note)
      markAsSavedFromPage(rows, note, site)
      if (!note.isImported) await readRecipes(rows, server.context.recipes, note)
      if (note.page) cookRecipe(rows, note.page, clock)
    }
    for (const thing of thingsOf(library)) await storeSamplePictures(rows, dataFolder, thing)
    // Compares the array itself, not the person: a copy of Nora's library would get no shopping
    // list or phone calendar, and further down no Librarian run or conversations.
    if (library === noraLibrary) {
      await fillShoppingList(rows, (ops) => pushAll(ask, ops))
      await pushAll(ask, phoneCalendarOperations(clock))
    }
    share?.()
    // Consent is given only now, because the next start takes it as a sign that the library is complete.
    const settings = { thirdPartyAiConsent: 'allowed', timezone: zone, locale: 'en' }
    await ask(paths.me.person, { method: 'PATCH', body: settings })
    // The Librarian and the chat need the consent that was given above.
    if (library === noraLibrary) {
      await runSampleLibrarian(server.context, person.userId, library)
      await createSampleConversations(
        { context: server.context, rows, clock, site },
        noraConversations,
      )
      await sendOldNotes(ask, clock)
    }
  }
  sessions.end(session)
}

async function pushAll(ask: Ask, ops: ReturnType<typeof sampleOperations>): Promise<void> {
  for (const batch of batchesOf(ops, SYNC_PUSH_MAX_OPS)) {
    const answer = await ask(paths.sync.push, { method: 'POST', body: { ops: batch } })
    const { results } = pushResponseSchema.parse(await answer.json())
    // Any result other than "applied" ends the filling with an error, and the batches after it
    // aren't sent. The operation is found again by its id, so that the message can show all of it.
    const refused = results.find(({ result }) => result !== 'applied')
    if (!refused) continue
    const op = JSON.stringify(ops.find(({ opId }) => opId === refused.opId))
    throw new Error(`The sample library was refused: ${refused.message ?? refused.code}\n${op}`)
  }
}

/**
 * Marks a note as saved from a web page, and its linked thing as the subject of that page. Devices
 * can't do this: only the server does, when it reads the page.
 */
function markAsSavedFromPage(rows: AccountRows, { note, page }: SampleNote, site: string): void {
  if (!page) return
  const noteId = sampleNoteId(note)
  // The link was pushed together with the note. Its row is found by the pair of both ids, so they
  // must be derived exactly as they were for the pushed operations.
  const link = pairId(noteId, sampleThingId(page))
  rows.update(thingLinks, link, { created_by: 'llm', found_in: 'source' })
  // A source address takes precedence over the page's own `url`. In
  // "{site}/little-laboratory/microscope", the first part becomes the address of the sample site.
  // The new row reuses the note's id, which ties one source to one note.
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
