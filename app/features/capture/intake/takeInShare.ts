import { readBeginning } from '@fendles/app/base/platform/fileBeginning'
import type { IncomingShare } from '@fendles/app/base/platform/incomingSharePort'
import { keepPickedFiles } from '@fendles/app/parts/files/keepPickedFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import { readTakenShare, rememberShare } from '@fendles/client/writes/shared-in/takenShares'
import { sha256Hex } from '@fendles/core/ids/digests'
import { NOTE_PUSH_CONTENT_MAX_LENGTH } from '@fendles/core/ids/limits'
import { textFromElsewhere } from '@fendles/core/note-text/textFromElsewhere'
import { base64OfBytes } from '@fendles/core/values/base64'
import { createTurns } from '@fendles/core/values/createTurns'
import { cutToBytes } from '@fendles/core/values/cutToBytes'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { isBegun } from '../saving/isBegun'
import { openDraftFor } from '../saving/openDraftFor'
import { sharedText } from './sharedText'
import { textInFiles } from './textInFiles'

type TakenIn = {
  /** The note that was made of it before. Null: it is the unfinished note now. */
  savedAs: string | null
  /** Tells of files that couldn't be taken. */
  refusal: string | null
}

const inTurn = createTurns()

/** Enough for pictures that begin alike, such as those of one screen. */
const TOLD_APART_BY_BYTES = 200_000

/** With more, the server takes none of the note's words. */
const MAX_BYTES = NOTE_PUSH_CONTENT_MAX_LENGTH

const CUT_OFF = failure({
  verb: 'keep',
  object: 'all of that text',
  still: 'the note has its beginning',
})

/**
 * Makes what another app shared the unfinished note, once, however often it comes. What the person
 * hadn't finished before becomes a note of its own, so that neither mixes with the other.
 */
export function takeInShare(client: LibraryClient, share: IncomingShare): Promise<TakenIn> {
  return inTurn(async () => {
    const shareKey = await keyOf(share)
    const earlier = await readTakenShare(client.db, shareKey)
    if (earlier?.isSaved) return { savedAs: earlier.noteId, refusal: null }
    const unfinished = await openDraftFor(client, ({ noteId }) => noteId === earlier?.noteId)
    if (isBegun(unfinished)) return { savedAs: null, refusal: null }

    const files: DraftFile[] = []
    const refusal = await keepPickedFiles(client.files, share.files, (file) => files.push(file))
    const { title, body } = sharedText(share)
    const texts = [body, ...(await textInFiles(client.files, files))]
    const said = textFromElsewhere(texts.filter(Boolean).join('\n\n'))
    const shared = said === '' && title === '' ? textForFiles(files) : cutToBytes(said, MAX_BYTES)
    // A film takes a while, in which the person may have begun something else.
    const draft = await openDraftFor(client, () => false)
    // First of all: cut off after it, the share comes again and finds no note of that id.
    await client.write(rememberShare, { shareKey, noteId: draft.noteId })
    draft.doc.getText('title').insert(0, title)
    draft.doc.getText('body').insert(0, shared)
    draft.setFiles([...draft.getFiles(), ...files])
    await draft.flushLocal()
    return { savedAs: null, refusal: refusal ?? (shared.length < said.length ? CUT_OFF : null) }
  })
}

/** Lists know a note by its words, and a share can be files alone. */
function textForFiles(files: readonly DraftFile[]): string {
  if (files.length === 0) return ''
  const name = files.find((file) => file.name)?.name
  if (name) return `Shared file: ${name}`
  const arePictures = files.every(({ kind }) => kind === 'image')
  return `Shared ${count(files.length, arePictures ? 'image' : 'file')}`
}

/** Tells a share that comes twice, also when the app has started anew. */
async function keyOf({ title, text, url, files }: IncomingShare): Promise<string> {
  const known = await Promise.all(
    files.map(async ({ name, mime, address }) => [name, mime, await beginningOf(address)]),
  )
  return sha256Hex(JSON.stringify([title, text, url, known]))
}

/** Many apps call every picture "image.png". */
async function beginningOf(address: string): Promise<string> {
  try {
    return base64OfBytes(await readBeginning(address, TOLD_APART_BY_BYTES))
  } catch {
    // Why it can't be read is told when it is to be kept.
    return ''
  }
}
