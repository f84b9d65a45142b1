import { mkdir, mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { noteRow } from '@fendles/client/database/testRows'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { expect, onTestFinished, test } from 'vitest'
import { openContext } from '../context'
import { openAccount } from '../people/accounts'
import { readSettings } from '../settings'
import { accountRows } from '../storage/accountRows'
import { testFileBytes } from './testFileBytes'
import type { PhoneReport, Written } from './testPhone'
import { startTestPhone } from './testPhoneProcess'
import { openTestProxy } from './testProxy'
import { startServerProcess } from './testServerProcess'

/** How long to cause failures. Use `FENDLES_TRUST_SECONDS=600` to look for rare faults. */
const SECONDS = Number(process.env.FENDLES_TRUST_SECONDS ?? 5)
/**
 * How long the devices may take to sync after the failures end. The longer the failures last, the more is left to send.
 */
const SETTLING_MS = (180 + SECONDS) * 1000
const TEST_TIMEOUT_MS = SECONDS * 1000 + 2 * SETTLING_MS

test('ends with the same library on all devices after many failures', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-trust-'))
  const account = createAccount(folder)
  let server = await startServerProcess(folder)
  const devices = await Promise.all(
    account.ownNoteIds.map(async (ownNoteId) => {
      const proxy = await openTestProxy(server.url)
      const phoneFolder = join(folder, ownNoteId)
      await mkdir(phoneFolder)
      const about = { ...account, ownNoteId, folder: phoneFolder, url: proxy.url }
      const phone = await startTestPhone(about)
      return { ownNoteId, proxy, phone }
    }),
  )
  onTestFinished(async () => {
    for (const { phone, proxy } of devices) {
      await phone.kill()
      proxy.close()
    }
    await server.kill()
    await rm(folder, { recursive: true })
  })

  const end = Date.now() + SECONDS * 1000
  async function repeatUntilEnd(pauseMs: number, trouble: () => Promise<void>): Promise<void> {
    while (Date.now() < end) {
      await sleep(pauseMs * Math.random())
      await trouble()
    }
  }
  await Promise.all([
    repeatUntilEnd(4000, async () => {
      await server.kill()
      server = await startServerProcess(folder, Number(new URL(server.url).port))
    }),
    ...devices.flatMap(({ proxy, phone }) => [
      repeatUntilEnd(2000, async () => {
        proxy.cut()
        await sleep(500 * Math.random())
        proxy.restore()
      }),
      repeatUntilEnd(5000, async () => {
        await phone.restart()
        await phone.report()
      }),
    ]),
  ])

  for (const { phone } of devices) phone.rest()
  const reports = () => Promise.all(devices.map(({ phone }) => phone.report()))
  await expect
    .poll(async () => differences(await reports()), { timeout: SETTLING_MS, interval: 300 })
    .toEqual([])

  for (const { ownNoteId, phone } of devices) {
    const report = await phone.report()
    expect(report.written.map(({ text }) => text)).toEqual(expect.arrayContaining(phone.saved))
    checkWritten(report, { ownNoteId, jointNoteId: account.jointNoteId })
    await checkFiles(report, { ownNoteId, filesFolder: join(folder, 'files', account.userId) })
  }
})

/** Creates Anna's library, with one note for each device and one for both. */
function createAccount(dataFolder: string) {
  const context = openContext({ ...readSettings({}), dataFolder })
  const person = { email: 'anna@example.test', name: 'Anna', passwordHash: null }
  const { userId } = openAccount(context, person)
  const rows = accountRows(context.db, userId)
  const [first, second, jointNoteId] = [newId(), newId(), newId()]
  for (const id of [first, second, jointNoteId]) {
    rows.insert(notes, noteRow({ id, user_id: userId, content: 'Log' }))
  }
  const inboxId = rows.where(fendles, Sql`TRUE`)[0]?.id ?? idFrom('')
  const session = context.sessions.start(userId)
  context.db.close()
  return { userId, session, inboxId, jointNoteId, ownNoteIds: [first, second] }
}

function differences([phone, tablet]: PhoneReport[]): string[] {
  if (!phone || !tablet) return ['a device']
  const tables = Object.keys(phone.rows).filter(
    (table) => JSON.stringify(phone.rows[table]) !== JSON.stringify(tablet.rows[table]),
  )
  const unsent = phone.unsent + tablet.unsent
  return unsent > 0 ? [...tables, `${unsent} unsent`] : tables
}

/** Checks that nothing the device wrote is lost or stored twice. */
function checkWritten(
  device: PhoneReport,
  { ownNoteId, jointNoteId }: Record<'ownNoteId' | 'jointNoteId', string>,
) {
  expect(device.written).not.toEqual([])
  const items = device.rows.items ?? []
  const noteOf = (id: string) => items.find((note) => note.id === id)
  const textsOf = (kind: Written['kind']) =>
    device.written.filter((written) => written.kind === kind).map(({ text }) => text)

  expect(noteOf(ownNoteId)).toMatchObject({
    content: ['Log', ...textsOf('ownLine')].join('\n\n'),
    membership_revision: textsOf('filing').length || null,
  })
  const live = items.filter(({ deleted_at }) => deleted_at === null).map(({ content }) => content)
  expect(live).toEqual(expect.arrayContaining(textsOf('note')))
  expect(live.filter((content) => textsOf('deletedNote').includes(String(content)))).toEqual([])
  const jointText = String(noteOf(jointNoteId)?.content)
  const lines = textsOf('jointLine')
  expect(lines.filter((line) => jointText.split(line).length > 2)).toEqual([])
  // If both devices wrote at the same place, the server may refuse a line, which the device keeps.
  expect(
    lines.filter((line) => !jointText.includes(line) && !device.refused.includes(line)),
  ).toEqual([])
}

/** Checks that the server has every file complete and only once. */
async function checkFiles(
  device: PhoneReport,
  { ownNoteId, filesFolder }: { ownNoteId: string; filesFolder: string },
) {
  const names = device.written.filter(({ kind }) => kind === 'file').map(({ text }) => text)
  const files = device.rows.attachments?.filter(({ item_id }) => item_id === ownNoteId) ?? []
  expect(files.map(({ filename }) => filename).sort()).toEqual(names.sort())
  for (const { id, filename } of files) {
    const stored = await readFile(join(filesFolder, `attachment-${id}`))
    expect(stored.equals(testFileBytes(String(filename)))).toBe(true)
  }
}
