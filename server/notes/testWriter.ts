import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { mergeUpdates } from '@fendles/core/note-document/mergeUpdates'
import {
  type NoteTextExchangeAnswer,
  type NoteTextExchangeRequest,
  noteTextExchangeAnswerSchema,
} from '@fendles/core/wire/noteTextExchange'
import { paths } from '@fendles/core/wire/paths'
import * as Y from 'yjs'
import type { Ask } from '../people/sessionClient'

export type TestWriter = ReturnType<typeof openTestWriter>

/** Simulates a device that edits a single note. It has no library, only the note's document. */
export function openTestWriter(ask: Ask, noteId: NoteId) {
  const document = new Y.Doc()
  const deviceId = newId()
  let serverVector: Uint8Array | undefined

  async function send(
    request: Partial<NoteTextExchangeRequest> = {},
  ): Promise<NoteTextExchangeAnswer> {
    const stateVector = base64(Y.encodeStateVector(document))
    const body = { knownTaskActions: [], stateVector, deviceId, ...request }
    const answer = await ask(paths.note.text(noteId), { method: 'POST', body })
    if (!answer.ok) throw new Error(await answer.text())
    return noteTextExchangeAnswerSchema.parse(await answer.json())
  }

  return {
    document,
    deviceId,
    send,
    text: () => document.getText('body').toString(),
    write(offset: number, words: string): void {
      document.getText('body').insert(offset, words)
    },
    async exchange(): Promise<NoteTextExchangeAnswer['kind']> {
      const update = base64(Y.encodeStateAsUpdate(document, serverVector))
      const answer = await send(serverVector && { update })
      if (answer.kind !== 'ok') return answer.kind
      Y.applyUpdate(document, Buffer.from(answer.update, 'base64'))
      serverVector = Buffer.from(answer.stateVector, 'base64')
      return 'ok'
    },
  }
}

/** Returns one update, in which each letter is still a separate change. */
export function writeLetters({ document, write }: TestWriter, count: number): string {
  const letters: Uint8Array[] = []
  const onUpdate = (letter: Uint8Array) => letters.push(letter)
  document.on('update', onUpdate)
  for (let at = 0; at < count; at++) write(at, 'x')
  document.off('update', onUpdate)
  return base64(mergeUpdates(letters))
}

export function base64(bytes: Uint8Array): string {
  return Buffer.from(bytes).toString('base64')
}
