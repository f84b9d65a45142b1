import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/**
 * Waits until a library fact, such as a draft or setting, is stored, which happens with a delay. `line` matches part of
 * its name and value, such as "pref_calendar_month_step 3".
 */
export async function untilStored(device: Page, line: string | RegExp): Promise<void> {
  await expect.poll(() => readLibraryFacts(device), { interval: 200 }).toMatch(line)
}

export async function untilNotStored(device: Page, line: string | RegExp): Promise<void> {
  await expect.poll(() => readLibraryFacts(device), { interval: 200 }).not.toMatch(line)
}

/** One per line. */
async function readLibraryFacts(device: Page): Promise<string> {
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

async function readLibraryFile(): Promise<string> {
  const folder = await navigator.storage.getDirectory()
  const files = new Map<string, File>()
  for await (const entry of folder.values()) {
    if (entry instanceof FileSystemFileHandle) files.set(entry.name, await entry.getFile())
  }
  const [name = '', library] = [...files].find(([name]) => name.endsWith('.db')) ?? []
  if (!library || files.get(`${name}-journal`)?.size)
    throw new Error('The library file is being written.')
  const reader = new FileReader()
  const done = new Promise((resolve, reject) => {
    reader.onload = resolve
    reader.onerror = () => reject(reader.error)
  })
  reader.readAsDataURL(library)
  await done
  return String(reader.result).replace(/^.*,/, '')
}

/**
 * Reads the simulated phone calendar from localStorage. Opening its page, `/dev/phone`, would
 * interrupt syncing.
 */
export const readPhoneCalendar = (device: Page) =>
  device.evaluate(() => localStorage.getItem('fendles.played-calendar'))
