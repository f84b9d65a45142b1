import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { testFiles } from '@fendles/client/files/testFiles'
import { expect, onTestFinished, test } from 'vitest'
import { saveArchive } from './saveArchive'

test('doesn’t replace the archive of another note with the same title', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'archives-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const onDisk = testFiles(folder)
  const download = async (path: string) => {
    await onDisk.write(path, new Uint8Array(10))
    return 10
  }
  const files = { ...onDisk, copyIn: download }
  const exportNote = () => saveArchive({ files }, { kind: 'note', address: '/', name: 'Meeting' })
  const saved = [await exportNote(), await exportNote()]
  expect(saved.map(({ filename }) => filename)).toEqual(['Meeting.zip', 'Meeting 2.zip'])
})
