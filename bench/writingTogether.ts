import type { OpenNoteText } from '../client/note-text/noteTexts'
import { openSharers, type Sharer } from '../server/sharing/testSharers'
import { openTestDevice } from '../server/testDevice'
import { startTestServer } from '../server/testServer'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

const server = await startTestServer()
const { nora, elias } = await openSharers(server)
const together = { kind: 'note', id: await nora.note('Ours') } as const
const alone = await nora.note('Mine')
await nora.share(together, elias)
await elias.answer()

const open = async (person: Sharer, name: string) => {
  const device = await openTestDevice(server, person, name)
  device.connect()
  await device.db.powersync.waitForFirstSync()
  return device
}
const phone = await open(nora, 'phone')
const tablet = await open(nora, 'tablet')
const theirs = await open(elias, 'theirs')

/** Both have the note on their screens. */
async function letterBetween(from: OpenNoteText, to: OpenNoteText): Promise<() => Promise<void>> {
  for (const note of [from, to]) {
    await until(note, () => note.getSnapshot().status.editable)
  }
  return async () => {
    const [typed, seen] = [from.doc?.getText('body'), to.doc?.getText('body')]
    if (!typed || !seen) throw new Error('The note isn’t open.')
    const arrived = new Promise<void>((resolve) => {
      const look = () => {
        if (seen.length !== typed.length) return
        seen.unobserve(look)
        resolve()
      }
      seen.observe(look)
    })
    typed.insert(typed.length, 'x')
    await arrived
  }
}

function until(note: OpenNoteText, isSo: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const look = () => {
      if (!isSo()) return
      stop()
      resolve()
    }
    const stop = note.subscribe(look)
    look()
  })
}

const times = await mediansInTurn(25, [
  await letterBetween(phone.openNoteText(together.id), theirs.openNoteText(together.id)),
  await letterBetween(phone.openNoteText(alone), tablet.openNoteText(alone)),
])
reportRatio('a letter that another person sees, against one’s own other device (goal: 1.5)', times)
for (const device of [phone, tablet, theirs]) await device.close()
await server.stop()
