import * as Y from 'yjs'
import { wellFormed } from '../text-merge/wellFormed'
import { SERVER_CLIENT_IDS } from './writerIds'

const DOCUMENT_VERSION = 1

/**
 * The document of a new note, as one update. The same words give the same document wherever it is
 * made, so those of the phone and of the server merge into one copy of them. With other words they
 * would not: make it from exactly what the note was created with.
 */
export function initialNoteState({ title, body }: { title: string; body: string }): Uint8Array {
  // No update carries a document's own name, and to draw one takes longer than all the rest.
  const document = new Y.Doc({ guid: 'note' })
  document.clientID = SERVER_CLIENT_IDS.seed
  try {
    // The order counts too: it numbers the characters.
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
