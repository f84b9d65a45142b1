import { pairingCodeSchema } from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import type { Ask } from '../people/sessionClient'
import { noraLibrary } from './library/nora'
import { oldPhoneNotes } from './library/oldPhone'
import type { SampleClock } from './sampleClock'
import { entriesOf } from './sampleEntries'

/** Two that came along to the new phone at the time. */
const IN_LIBRARY = ['compost', 'straw']

/** Sends notes of an older phone, which then wait to be looked over. */
export async function sendOldNotes(ask: Ask, clock: SampleClock): Promise<void> {
  const { code } = pairingCodeSchema.parse(
    await (await ask(paths.imports.pairingCodes, { method: 'POST' })).json(),
  )
  const known = entriesOf(noraLibrary).flatMap((entry) =>
    'note' in entry && IN_LIBRARY.includes(entry.note) ? [{ text: entry.text }] : [],
  )
  const old = oldPhoneNotes.map(({ daysAgo, ...note }) => ({
    ...note,
    createdAt: clock.ago(daysAgo, note.text),
  }))
  const answer = await ask(paths.imports.upload, {
    method: 'POST',
    body: { code, notes: [...old, ...known] },
  })
  if (!answer.ok) throw new Error(`The old notes were refused: ${await answer.text()}`)
}
