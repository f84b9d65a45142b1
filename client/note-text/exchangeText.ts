import type { NoteId } from '@fendles/core/ids/recordId'
import { countDeleted } from '@fendles/core/note-document/countDeleted'
import { mergeUpdates } from '@fendles/core/note-document/mergeUpdates'
import { missingUpdate } from '@fendles/core/note-document/missingUpdate'
import * as Y from 'yjs'
import { knownMembershipOf, type StoredUpdate } from '../writes/note-document/storedDocument'
import type { ExchangeOutcome, NoteTextApi } from './noteTextApi'
import { titleChange } from './titleChange'
import { typedOfflineAt } from './typedOffline'

type Options = {
  noteId: NoteId
  api: NoteTextApi
  deviceId: string
  /** The document that the person edits. */
  document: Y.Doc
  /** The document on the server, as far as this device knows. */
  confirmed: Y.Doc
  updates: readonly StoredUpdate[]
}

type SentText = { update: Uint8Array | undefined; returnsLostText?: boolean }

/** Sends these updates to the server, which responds with what others wrote. */
export async function exchangeText(options: Options): Promise<ExchangeOutcome> {
  const { noteId, api, deviceId, document, confirmed, updates } = options
  const bytes = updates.map((update) => update.bytes)
  const stateVector = Y.encodeStateVector(confirmed)
  const changes = {
    title: titleChange({ confirmed, document, updates }),
    typedAt: typedOfflineAt(updates),
    knownMembership: knownMembershipOf(updates),
    keepsLines: true,
    deletedCount: countDeleted(confirmed),
  }
  const knownTaskActions: string[] = []
  const exchangeWith = async (text: SentText): Promise<ExchangeOutcome> => {
    const request = { ...changes, ...text, knownTaskActions, stateVector, deviceId }
    const outcome = await api.exchange(noteId, request)
    if (outcome.kind !== 'task_actions') return outcome
    // The server only sends the note's text if the request lists these actions. They don't need
    // to be stored, because the text contains their ticks.
    knownTaskActions.push(...outcome.actions.map(({ actionId }) => actionId))
    return exchangeWith(text)
  }

  const outcome = await exchangeWith({ update: bytes.length > 0 ? mergeUpdates(bytes) : undefined })
  const isBehind =
    outcome.kind === 'needs_earlier_updates' ||
    (outcome.kind === 'ok' && missingUpdate(confirmed, outcome) !== null)
  if (!isBehind) return outcome
  // If the server was restored from a backup, send everything again.
  const update = mergeUpdates([Y.encodeStateAsUpdate(confirmed), ...bytes])
  const fullOutcome = await exchangeWith({ update, returnsLostText: true })
  return fullOutcome.kind === 'refused' && outcome.kind === 'ok' ? outcome : fullOutcome
}
