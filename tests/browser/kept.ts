import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/**
 * Until the device has written down what was typed, chosen or read last: `line` is a part of its name
 * and value. It does so a moment later, and nothing on the page tells.
 */
export async function untilKept(device: Page, line: string | RegExp): Promise<void> {
  await expect.poll(() => keptOn(device), { interval: 200 }).toMatch(line)
}

/** Until it has let go of that again. */
export async function untilForgotten(device: Page, line: string | RegExp): Promise<void> {
  await expect.poll(() => keptOn(device), { interval: 200 }).not.toMatch(line)
}

/** What a reload would find now, line by line. */
export async function keptOn(device: Page): Promise<string> {
  const library = await device.evaluate(readLibraryFile)
  const folder = mkdtempSync(join(tmpdir(), 'fendles-kept-'))
  try {
    const file = join(folder, 'library.db')
    writeFileSync(file, Buffer.from(library, 'base64'))
    const db = new DatabaseSync(file)
    const facts = db.prepare('SELECT name, value FROM client_state').all()
    db.close()
    return facts.map(({ name, value }) => `${name} ${value}`).join('\n')
  } finally {
    rmSync(folder, { recursive: true })
  }
}

/** Fails while a change is being written. */
async function readLibraryFile(): Promise<string> {
  const folder = await navigator.storage.getDirectory()
  const files = new Map<string, File>()
  for await (const entry of folder.values()) {
    if (entry instanceof FileSystemFileHandle) files.set(entry.name, await entry.getFile())
  }
  const [name = '', library] = [...files].find(([name]) => name.endsWith('.db')) ?? []
  if (!library || files.get(`${name}-journal`)?.size) throw new Error('It is being written.')
  const reader = new FileReader()
  const done = new Promise((resolve, reject) => {
    reader.onload = resolve
    reader.onerror = () => reject(reader.error)
  })
  reader.readAsDataURL(library)
  await done
  return String(reader.result).replace(/^.*,/, '')
}

/** What the phone's calendar holds, without a reload that would stop the reading. */
export const keptByPhone = (device: Page) =>
  device.evaluate(() => localStorage.getItem('fendles.played-calendar'))
