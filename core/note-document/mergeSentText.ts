import * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { applyUpdateKeepingLines } from './applyUpdateKeepingLines'
import { countDeleted } from './countDeleted'
import { deleteRestoredTwice } from './deleteRestoredTwice'
import { joinDoubledMarks } from './joinDoubledMarks'
import { renumberMergedLists, type Versions } from './renumberMergedLists'
import { splitLinesFilledTwice } from './splitLinesFilledTwice'
import type { SERVER_CLIENT_IDS } from './writerIds'

type StateVector = ReadonlyMap<number, number>

type SentText = {
  update: Uint8Array
  /** What the device had seen of the document. */
  seen: StateVector
  /** How many deleted characters the device knew. Older apps don't send it. */
  deletedCount?: number
}

/** What `repairMergedText` needs to know. */
export type Merge = {
  /** The document's state vector before the update. */
  before: StateVector
  /** Edits that restore lines and repair formatting. */
  edits: TextEdit[]
  /** Null if the device had seen the whole text. Then there is nothing to repair. */
  versions: Versions | null
}

/** Merges what a device sent into the server's document. Call `repairMergedText` afterwards. */
export function mergeSentText(document: Y.Doc, { update, seen, deletedCount }: SentText): Merge {
  const body = document.getText('body')
  const before = Y.decodeStateVector(Y.encodeStateVector(document))
  const isBehind =
    [...before].some(([client, clock]) => clock > (seen.get(client) ?? 0)) ||
    (deletedCount !== undefined && deletedCount !== countDeleted(document))
  const stored = isBehind ? body.toString() : ''
  const edits = applyUpdateKeepingLines(document, { update, seen, repairsFormatting: isBehind })
  const versions = isBehind ? { stored, sent: textOfDevice(body, { seen, before }) } : null
  return { before, edits, versions }
}

function textOfDevice(body: Y.Text, { seen, before }: { seen: StateVector; before: StateVector }) {
  let text = ''
  for (let item = body._start; item; item = item.right) {
    const { client, clock } = item.id
    const isOthers = clock >= (seen.get(client) ?? 0) && clock < (before.get(client) ?? 0)
    if (!item.deleted && !isOthers && item.content instanceof Y.ContentString) {
      text += item.content.str
    }
  }
  return text
}

type Write = (writer: keyof typeof SERVER_CLIENT_IDS, edits: readonly TextEdit[]) => void

/**
 * Two right changes can be merged into a wrong text, because markers and numbers are characters too. Only the server
 * repairs that. If devices did it as well, the repairs would be merged in turn.
 */
export function repairMergedText(
  document: Y.Doc,
  { before, edits, versions }: Merge,
  write: Write,
): void {
  const body = document.getText('body')
  write('old-build', edits)
  if (versions) deleteRestoredTwice(body)
  joinDoubledMarks(body)
  write('split', splitLinesFilledTwice(document, before))
  if (versions) write('old-build', renumberMergedLists(body.toString(), versions))
}
