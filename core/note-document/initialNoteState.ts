import * as Y from 'yjs'
import { wellFormed } from '../text-merge/wellFormed'
import { SERVER_CLIENT_IDS } from './writerIds'

const DOCUMENT_VERSION = 1

/**
 * Creates the document of a new note, as one update. The same title and body always give the same document, so the
 * phone and the server can both create it, and merging doesn't double the text. Pass exactly the texts that the note
 * was created with. Otherwise devices can end up with different texts.
 */
export function initialNoteState({ title, body }: { title: string; body: string }): Uint8Array {
  // A fixed id, because updates don't contain it and creating a random one takes longer than everything else here.
  const document = new Y.Doc({ guid: 'note' })
  document.clientID = SERVER_CLIENT_IDS.seed
  try {
    // The order must never change, because Yjs numbers the characters as they are inserted.
    document.transact(() => {
      document.getMap('meta').set('version', DOCUMENT_VERSION)
      document.getText('title').insert(0, wellFormed(title))
      document.getText('body').insert(0, wellFormed(body))
    })
    return Y.encodeStateAsUpdate(document)
  } finally {
    document.destroy()
  }
}
