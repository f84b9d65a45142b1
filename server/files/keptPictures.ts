import type { DatabaseSync } from 'node:sqlite'
import { ATTACHMENT_MAX_BYTES } from '@fendles/core/ids/limits'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { imageSizeFromFile } from 'image-size/fromFile'
import type { LinkReader } from '../links/linkReader'
import { newSecret } from '../people/secrets'
import type { Settings } from '../settings'
import { accountRows } from '../storage/accountRows'
import { kept_pictures } from '../storage/serverTables'
import { incomingFolder, picturePath } from './filePaths'
import { receiveBytes } from './receiveBytes'

type Parts = {
  db: DatabaseSync
  settings: Pick<Settings, 'dataFolder' | 'publicUrl'>
  links: LinkReader
}

type StoredPicture = { account: AccountId; id: string; mime: string }

/** Its address here, and its size where it tells that. */
export type KeptPicture = { url: string; width?: number; height?: number }

export type KeptPictures = ReturnType<typeof createKeptPictures>

/**
 * Pictures of pages, so that no site learns who opens a note. Addresses of people's own files end
 * after two hours, but these stand in rows that stay on devices: whoever knows one sees its picture,
 * as long as there is the note.
 */
export function createKeptPictures({ db, settings, links }: Parts) {
  const { dataFolder, publicUrl } = settings
  db.exec('CREATE UNIQUE INDEX IF NOT EXISTS kept_pictures_id ON kept_pictures (id)')
  const find = db.prepare(`SELECT picture.account, picture.id, picture.mime
    FROM kept_pictures AS picture
    JOIN items AS note ON note.account = picture.account AND note.id = picture.note_id
    WHERE picture.id = ? AND note.deleted_at IS NULL`)

  async function describe(account: AccountId, id: string): Promise<KeptPicture> {
    const size = await sizeOf(picturePath(dataFolder, account, id))
    return { url: `${publicUrl}/files/pictures/${id}`, ...size }
  }

  return {
    /** Brings a picture here that is elsewhere. Null where there is none. */
    async keep(
      { account, noteId, address }: { account: AccountId; noteId: NoteId; address: string },
      stopped: AbortSignal,
    ): Promise<KeptPicture | null> {
      const rows = accountRows(db, account)
      const [known] = rows.where(kept_pictures, '"note_id" = ? AND "address" = ?', noteId, address)
      if (known) return describe(account, known.id)
      const picture = await links.fetchPicture(address, stopped)
      if (!picture) return null
      const id = newSecret()
      await receiveBytes(new Blob([picture.bytes]).stream(), {
        path: picturePath(dataFolder, account, id),
        incoming: incomingFolder(dataFolder),
        maxBytes: ATTACHMENT_MAX_BYTES,
        accept: () => true,
        arrived: () => {
          rows.insert(kept_pictures, { id, note_id: noteId, address, mime: picture.type })
          return true
        },
      })
      return describe(account, id)
    },

    /** Where the pictures of a note lie. */
    pathsOf: (account: AccountId, noteId: NoteId): string[] =>
      accountRows(db, account)
        .where(kept_pictures, '"note_id" = ?', noteId)
        .map(({ id }) => picturePath(dataFolder, account, id)),

    find: (id: string) => find.get(id) as StoredPicture | undefined,
  }
}

/** As it is seen: cameras store pictures lying on their side. */
async function sizeOf(path: string) {
  try {
    const { width, height, orientation = 1 } = await imageSizeFromFile(path)
    return orientation > 4 ? { width: height, height: width } : { width, height }
  } catch {
    return null
  }
}
