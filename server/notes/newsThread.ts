import { parentPort } from 'node:worker_threads'
import * as Y from 'yjs'
import { EMPTY_UPDATE } from './openDocuments'

parentPort?.on('message', (message) => parentPort?.postMessage(findNews(message)))

/** Returns the part of an update that the note doesn't have yet. Null if the update builds on missing changes. */
function findNews({ state, update }: { state: Uint8Array; update: string }): string | null {
  const document = new Y.Doc({ guid: 'note' })
  Y.applyUpdate(document, state)
  let news: Uint8Array = EMPTY_UPDATE
  document.on('update', (made: Uint8Array) => {
    news = made
  })
  try {
    Y.applyUpdate(document, Buffer.from(update, 'base64'))
  } catch {
    return null
  }
  const isWhole = !document.store.pendingStructs && !document.store.pendingDs
  return isWhole ? Buffer.from(news).toString('base64') : null
}
