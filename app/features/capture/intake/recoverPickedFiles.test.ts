import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { type PickedSource, UNMEASURED } from '@fendles/app/base/platform/files/filePort'
import { openTestClient } from '@fendles/client/library/testClient'
import { newId } from '@fendles/core/ids/recordId'
import { expect, test, vi } from 'vitest'
import { openCaptureDraft } from '../saving/captureDraft'
import { recoverPickedFiles } from './recoverPickedFiles'

const phone = vi.hoisted(() => ({ undelivered: [] as PickedSource[] }))
vi.mock('@fendles/app/base/platform/files/filePicker', () => ({
  filePicker: { undelivered: async () => phone.undelivered.splice(0) },
}))
vi.mock('@fendles/app/base/frame/navigation/openPage', () => ({ openPage: vi.fn() }))
vi.mock('@fendles/app/base/frame/appMessage')
vi.mock('@fendles/app/base/frame/appLog')

test('adds a picture to the unfinished note if the phone killed the app while the camera was open', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  const picture = join(folder, 'tulips.png')
  await writeFile(picture, 'tulips')
  const tulips = { name: 'tulips.png', mime: 'image/png', byteSize: 6, ...UNMEASURED }
  phone.undelivered = [{ address: pathToFileURL(picture).href, ...tulips }]

  const client = await openTestClient({ folder })
  const { draft } = await openCaptureDraft(client)
  draft.doc.getText('body').insert(0, 'The garden today')
  // While the recovered picture is being copied, the person adds another one to the note.
  const { copyIn } = client.files
  vi.spyOn(client.files, 'copyIn').mockImplementationOnce((...given) => {
    const details = { width: null, height: null, durationSec: null, inline: false }
    const roses = { id: newId(), kind: 'image', mime: 'image/png', name: 'roses.png' } as const
    draft.setFiles([{ ...roses, ...details, byteSize: 5 }])
    return copyIn(...given)
  })
  recoverPickedFiles(client)
  await expect.poll(() => vi.mocked(openPage).mock.calls).toEqual([['/share']])
  expect(draft.getFiles()).toMatchObject([
    { name: 'roses.png' },
    { name: 'tulips.png', kind: 'image' },
  ])
  await client.close()
  await rm(folder, { recursive: true })
})
