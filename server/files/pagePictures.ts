import { join } from 'node:path'
import type { AccountId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { READ_PICTURE_MAX_BYTES } from '@fendles/core/limits/limits'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { imageSizeFromFile } from 'image-size/fromFile'
import type { LinkReader } from '../links/linkReader'
import { newSecret } from '../people/secrets'
import type { Settings } from '../settings'
import { accountExistsSql } from '../storage/accountGuards'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { kept_pictures, thing_pictures } from '../storage/serverTables'
import { incomingFolder, picturePath } from './filePaths'
import { receiveBytes } from './receiveBytes'

type Parts = {
  db: Database
  settings: Pick<Settings, 'dataFolder' | 'lastingUrl'>
  links: LinkReader
}

type StoredPicture = { account: AccountId; id: string; mime: string }

/** `url` is the picture's address on this server. */
export type PagePicture = { url: string; width?: number; height?: number }

export type PagePictures = ReturnType<typeof createPagePictures>

type Wanted = { account: AccountId; address: string }
type ArrivedPicture = { id: string; address: string; mime: string }

/**
 * Stores pictures from web pages, so that those websites don't learn who opens a note. Each picture gets an address on
 * this server that never expires, because devices store it in rows. Anybody who knows the address can see the picture
 * as long as a note or a thing uses it.
 */
export function createPagePictures({ db, settings, links }: Parts) {
  const { dataFolder, lastingUrl } = settings
  db.exec(Sql`CREATE UNIQUE INDEX IF NOT EXISTS kept_pictures_id ON kept_pictures (id);
    CREATE INDEX IF NOT EXISTS thing_pictures_picture ON thing_pictures (picture_id)`)
  const find = db.prepare(Sql`SELECT picture.account, picture.id, picture.mime
    FROM kept_pictures AS picture
    JOIN items AS note ON note.account = picture.account AND note.id = picture.note_id
    WHERE picture.id = ?1 AND note.deleted_at IS NULL AND ${accountExistsSql(Sql`picture.account`)}
    UNION ALL SELECT picture.account, picture.picture_id, picture.mime
    FROM thing_pictures AS picture
    JOIN entities AS thing ON thing.account = picture.account AND thing.id = picture.thing_id
    WHERE picture.picture_id = ?1 AND thing.deleted_at IS NULL AND ${accountExistsSql(Sql`picture.account`)}
    LIMIT 1`)

  async function describe(account: AccountId, id: string): Promise<PagePicture> {
    const size = await sizeOf(picturePath(dataFolder, account, id))
    return { url: `${lastingUrl}/files/pictures/${id}`, ...size }
  }

  async function download(
    { account, address }: Wanted,
    stopped: AbortSignal,
    arrived: (picture: ArrivedPicture) => void,
  ): Promise<PagePicture | null> {
    const picture = await links.fetchPicture(address, stopped)
    if (!picture) return null
    const id = newSecret()
    await receiveBytes(new Blob([picture.bytes]).stream(), {
      path: picturePath(dataFolder, account, id),
      part: join(incomingFolder(dataFolder), id),
      maxBytes: READ_PICTURE_MAX_BYTES,
      accept: () => true,
      arrived: () => {
        arrived({ id, address, mime: picture.type })
        return true
      },
    })
    return describe(account, id)
  }

  return {
    /** Stores a picture for a note. Null if it couldn't be fetched. */
    async keep(
      { noteId, ...wanted }: Wanted & { noteId: NoteId },
      stopped: AbortSignal,
    ): Promise<PagePicture | null> {
      const { account, address } = wanted
      const rows = accountRows(db, account)
      const [existing] = rows.where(
        kept_pictures,
        Sql`"note_id" = ? AND "address" = ?`,
        noteId,
        address,
      )
      if (existing) return describe(account, existing.id)
      return download(wanted, stopped, (picture) =>
        rows.insert(kept_pictures, { ...picture, note_id: noteId }),
      )
    },

    async storeForThing(
      { thingId, ...wanted }: Wanted & { thingId: ThingId },
      stopped: AbortSignal,
    ): Promise<PagePicture | null> {
      const { account, address } = wanted
      const rows = accountRows(db, account)
      const ofThing = Sql`"thing_id" = ? AND "address" = ?`
      const [existing] = rows.where(thing_pictures, ofThing, thingId, address)
      if (existing) return describe(account, existing.picture_id)
      return download(wanted, stopped, (picture) => addToThing(rows, thingId, picture))
    },

    find: (id: string) => find.get(id) as StoredPicture | undefined,
  }
}

/**
 * The details of a thing can contain addresses of pictures that were stored for a note. Stores these pictures for the
 * thing too, so that they stay when the note is deleted.
 */
export function keepPicturesForThing(
  rows: AccountRows,
  thingId: ThingId,
  details: Readonly<Record<string, unknown>>,
): void {
  for (const value of Object.values(details)) {
    const id = /\/files\/pictures\/([\w-]+)$/.exec(typeof value === 'string' ? value : '')?.[1]
    const picture = id && rows.find(kept_pictures, id)
    if (picture) addToThing(rows, thingId, picture)
  }
}

function addToThing(rows: AccountRows, thingId: ThingId, picture: ArrivedPicture): void {
  const { id, address, mime } = picture
  const row = { id: pairId(thingId, id), thing_id: thingId, picture_id: id }
  rows.save(thing_pictures, { ...row, address, mime })
}

/** Takes the rotation into account, because cameras may store pictures sideways. */
async function sizeOf(path: string) {
  try {
    const { width, height, orientation = 1 } = await imageSizeFromFile(path)
    return orientation > 4 ? { width: height, height: width } : { width, height }
  } catch {
    return null
  }
}
