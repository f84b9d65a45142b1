import type { OpenNoteText } from '../client/note-text/noteTexts'
import { openSharers, type Sharer } from '../server/sharing/testSharers'
import { openTestDevice } from '../server/testDevice'
import { startTestServer } from '../server/testServer'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

// Measures how long a typed character takes to appear on another person's device, compared with a
// second device of the person who types.

const server = await startTestServer()
const { nora, elias } = await openSharers(server)
const shared = { kind: 'note', id: await nora.note('Ours') } as const
const unshared = await nora.note('Mine')
await nora.share(shared, elias)
await elias.answer()

const open = async (person: Sharer, name: string) => {
  const device = await openTestDevice(server, person, name)
  device.connect()
  await device.db.powersync.waitForFirstSync()
  return device
}
const phone = await open(nora, 'phone')
const tablet = await open(nora, 'tablet')
const eliasPhone = await open(elias, 'eliasPhone')

/** Returns a function that types a letter into a note on one device and waits until the other device shows it. */
async function typeLetterBetween(
  from: OpenNoteText,
  to: OpenNoteText,
): Promise<() => Promise<void>> {
  for (const note of [from, to]) {
    await waitUntil(note, () => note.getSnapshot().status.editable)
  }
  return async () => {
    const [typed, received] = [from.doc?.getText('body'), to.doc?.getText('body')]
    if (!typed || !received) throw new Error('The note isn’t open.')
    const arrived = new Promise<void>((resolve) => {
      const check = () => {
        if (received.length !== typed.length) return
        received.unobserve(check)
        resolve()
      }
      received.observe(check)
    })
    typed.insert(typed.length, 'x')
    await arrived
  }
}

function waitUntil(note: OpenNoteText, condition: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (!condition()) return
      stop()
      resolve()
    }
    const stop = note.subscribe(check)
    check()
  })
}

const times = await mediansInTurn(25, [
  await typeLetterBetween(phone.openNoteText(shared.id), eliasPhone.openNoteText(shared.id)),
  await typeLetterBetween(phone.openNoteText(unshared), tablet.openNoteText(unshared)),
])
reportRatio(
  'a typed letter reaching another person, against the writer’s other device (goal: 1.5)',
  times,
)
for (const device of [phone, tablet, eliasPhone]) await device.close()
await server.stop()
