import { rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { MAX_FILE_TEXT_LENGTH } from './fileReading'
import { readTextFile } from './readTextFile'

test('reads only the beginning of a huge text, and cuts it between two characters', async () => {
  const path = join(tmpdir(), newId())
  // "x" takes one byte and each "ü" two, so the limit of 4 * MAX_FILE_TEXT_LENGTH bytes would cut
  // an "ü" in half.
  await writeFile(path, `x${'ü'.repeat(2 * MAX_FILE_TEXT_LENGTH)}`)
  const reading = await readTextFile(path)
  await rm(path)
  expect(reading).toEqual({ words: expect.stringMatching(/^xü+$/) })
  expect(reading).toHaveProperty('words.length', 2 * MAX_FILE_TEXT_LENGTH)
})
