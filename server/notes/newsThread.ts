import { parentPort } from 'node:worker_threads'
import * as Y from 'yjs'
import { EMPTY_UPDATE } from './openDocuments'
import type { ShortenedUpdate } from './withoutKnownChanges'

parentPort?.on('message', (message) => parentPort?.postMessage(findNews(message)))

type Sent = { state: Uint8Array; update: string }

/** Returns the part of an update that the note doesn't have yet. Null if the update builds on missing changes. */
function findNews({ state, update }: Sent): ShortenedUpdate | null {
  const document = new Y.Doc({ guid: 'note' })
  Y.applyUpdate(document, state)
  let news: Uint8Array = EMPTY_UPDATE
  document.on('update', (made: Uint8Array) => {
    news = made
  })
  const sent = Buffer.from(update, 'base64')
  try {
    Y.applyUpdate(document, sent)
  } catch {
    return null
  }
  const isWhole = !document.store.pendingStructs && !document.store.pendingDs
  if (!isWhole) return null
  return { update: Buffer.from(news).toString('base64'), sentUpTo: Y.parseUpdateMeta(sent).to }
}
