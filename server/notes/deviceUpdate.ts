import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import * as Y from 'yjs'
import { isTooLong, NOTE_TOO_LONG } from './noteLength'

/** An update builds on others that the document lacks. */
export class EarlierUpdatesNeededError extends Error {
  override name = 'EarlierUpdatesNeededError'
}

/** No device may ever send this update. */
export class UpdateRefusedError extends Error {
  override name = 'UpdateRefusedError'
  constructor(
    readonly code: 'invalid_update' | 'client_id_conflict' | 'too_long',
    message: string,
  ) {
    super(message)
  }
}

/** Takes in what a device wrote. After an error the document is spoilt, and must not be kept. */
export function applyDeviceUpdate(document: Y.Doc, update: Uint8Array): void {
  const lengthBefore = lengthOf(document)
  const clocksBefore = reservedClocks(document)
  try {
    refuseAllButText(document, update)
    Y.applyUpdate(document, update)
  } catch (error) {
    if (error instanceof UpdateRefusedError) throw error
    throw new UpdateRefusedError('invalid_update', 'The server could not read these words.')
  }
  if (document.store.pendingStructs || document.store.pendingDs) {
    throw new EarlierUpdatesNeededError('These words build on others that are missing.')
  }
  // Words under the server's names count as its own, which it may replace.
  if (reservedClocks(document) !== clocksBefore) {
    throw new UpdateRefusedError(
      'client_id_conflict',
      'These words have the name of another writer.',
    )
  }
  const isLonger = lengthOf(document) > lengthBefore
  if (isLonger && ['title', 'body'].some((root) => isTooLong(document.getText(root).toString()))) {
    throw new UpdateRefusedError('too_long', NOTE_TOO_LONG)
  }
}

/** Anything else in a document would shift every offset in the text, or hide data in the note. */
function refuseAllButText(document: Y.Doc, update: Uint8Array): void {
  for (const struct of Y.decodeUpdate(update).structs) {
    const isKnown = struct.id.clock + struct.length <= Y.getState(document.store, struct.id.client)
    if (isKnown || !(struct instanceof Y.Item)) continue
    const { content, parent, parentSub } = struct
    const isText = content instanceof Y.ContentString || content instanceof Y.ContentDeleted
    const isInText = parent === null || String(parent) === 'title' || String(parent) === 'body'
    if (isText && isInText && parentSub === null) continue
    throw new UpdateRefusedError('invalid_update', 'A note can hold nothing but text.')
  }
}

function reservedClocks({ store }: Y.Doc): string {
  return Object.values(SERVER_CLIENT_IDS)
    .map((id) => Y.getState(store, id))
    .join()
}

function lengthOf(document: Y.Doc): number {
  return document.getText('title').length + document.getText('body').length
}
