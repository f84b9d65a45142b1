import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startServerProcess } from './trust/testServerProcess'

test('stops in an orderly way, even if the signal to stop arrives again and again', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'fendles-stopped-'))
  const { kill } = await startServerProcess(dataFolder)
  const repeating = setInterval(() => void kill('SIGTERM'))
  expect(await kill('SIGTERM')).toEqual([0, null])
  clearInterval(repeating)
  await rm(dataFolder, { recursive: true })
})
