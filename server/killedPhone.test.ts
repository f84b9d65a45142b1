/*
 * Runs a phone in a separate process and kills it four times while it writes, each time with the
 * same user and log note. Afterwards the phone is opened again and synchronized with a new tablet.
 * The tablet's notes then show whether the log and the separate notes still agree.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { isSame, openTestDevice } from './testDevice'
import { startTestServer } from './testServer'
import { saveNote } from './testWrites'

test('a phone that is killed again and again loses nothing and doubles nothing', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const log = newId()
  const phone = await openTestDevice(server, anna, 'phone')
  await phone.write(saveNote, { id: log, content: 'Log' })
  await phone.close()

  const saved: string[] = []
  for (const killAfterMs of [0, 40, 150, 400]) {
    const env = {
      ...process.env,
      SERVER_FOLDER: server.folder,
      SERVER_URL: server.url,
      USER_ID: anna.userId,
      AUTHORIZATION: (await anna.getHeaders()).authorization,
    }
    const script = join(import.meta.dirname, 'testPhone.ts')
    const running = spawn(process.execPath, ['--import', 'tsx', script, log], { env })
    // Listens before the kill, so that the exit can't be missed. Waiting for it keeps two phone
    // processes from running at once.
    const exited = once(running, 'exit')
    const lines = createInterface(running.stdout).on('line', (line) => saved.push(line))
    // The delay only counts from the first printed line, so a slow start of the process can't use
    // it up.
    await once(lines, 'line')
    setTimeout(() => running.kill('SIGKILL'), killAfterMs)
    await exited
  }

  const revived = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  revived.connect()
  tablet.connect()
  await expect.poll(() => isSame(revived, tablet), { timeout: 20_000 }).toBe(true)

  const written = await tablet.db.getAll<{ content: string }>('SELECT content FROM items')
  const text = written.find(({ content }) => content.startsWith('Log'))?.content ?? ''
  // Paragraphs of the log are separated by blank lines, and the first one is the initial 'Log'.
  const lines = text.split('\n\n').slice(1)
  const notes = written.map(({ content }) => content).filter((content) => content !== text)
  // Each paragraph needs exactly one note with the same text, so a half-applied write would show
  // up on either side.
  expect(lines.toSorted()).toEqual(notes.toSorted())
  expect(new Set(lines).size).toBe(lines.length)
  // Whatever the phone printed before a kill must have survived it.
  expect(lines).toEqual(expect.arrayContaining(saved))
  await Promise.all([revived.close(), tablet.close()])
  await server.stop()
}, 60_000)
