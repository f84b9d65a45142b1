import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pairId } from '@fendles/core/schema/pairId'
import { picturePath } from '../files/filePaths'
import type { AccountRows } from '../storage/accountRows'
import { thing_pictures } from '../storage/serverTables'
import { samplePictureId, sampleThingId } from './sampleOperations'
import type { SampleThing } from './sampleTypes'

export const PICTURES = join(import.meta.dirname, 'pictures')

export async function storeSamplePictures(
  rows: AccountRows,
  dataFolder: string,
  thing: SampleThing,
): Promise<void> {
  const { picture, icon } = thing
  for (const file of [picture, icon]) {
    if (!file) continue
    const id = samplePictureId(file)
    await copyFile(join(PICTURES, `${file}.webp`), picturePath(dataFolder, rows.account, id))
    const thingId = sampleThingId(thing)
    rows.save(thing_pictures, {
      id: pairId(thingId, id),
      thing_id: thingId,
      picture_id: id,
      address: `/sample-site/pictures/${file}.webp`,
      mime: 'image/webp',
    })
  }
}
