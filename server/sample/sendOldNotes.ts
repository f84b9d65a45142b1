import { pairingCodeSchema } from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import type { Ask } from '../people/sessionClient'
import { noraLibrary } from './library/nora'
import { oldPhoneNotes } from './library/oldPhone'
import type { SampleClock } from './sampleClock'
import { entriesOf } from './sampleEntries'

/** Notes on the older phone that are already in the library. */
const IN_LIBRARY = ['compost', 'straw']

/** Uploads the notes of an older phone, which then wait to be reviewed. */
export async function sendOldNotes(ask: Ask, clock: SampleClock): Promise<void> {
  const { code } = pairingCodeSchema.parse(
    await (await ask(paths.imports.pairingCodes, { method: 'POST' })).json(),
  )
  const duplicates = entriesOf(noraLibrary).flatMap((entry) =>
    'note' in entry && IN_LIBRARY.includes(entry.note) ? [{ text: entry.text }] : [],
  )
  const old = oldPhoneNotes.map(({ daysAgo, ...note }) => ({
    ...note,
    createdAt: clock.ago(daysAgo, note.text),
  }))
  const answer = await ask(paths.imports.upload, {
    method: 'POST',
    body: { code, notes: [...old, ...duplicates] },
  })
  if (!answer.ok) throw new Error(`The old notes were refused: ${await answer.text()}`)
}
