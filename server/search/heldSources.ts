import type { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { fnv1a } from '@fendles/core/values/fnv1a'
import type {
  HeldSourceOpenOutcome,
  HeldSourcePassage,
  ReadHeldSourceRequest,
} from '@fendles/core/wire/heldSources'
import { z } from 'zod'
import type { StoredFiles } from '../files/storedFiles'
import { sourceOf } from '../sources/sourceRows'
import { type ReadText, readTexts } from '../sources/textsToKeep'
import type { AccountRows } from '../storage/accountRows'
import { validateHeldTextProof } from './held/heldProof'
import { HELD_TEXT_FORMAT, type HeldRange } from './held/heldText'
import { canonicalizeHeldText } from './held/heldView'
import { type HeldLine, heldLines } from './heldLines'

/**
 * Locates a search match in the text of a web page, file or recording. Devices receive this and send it back unchanged.
 */
const locatorSchema = z.object({
  ref: z.string(),
  revision: z.string(),
  range: z.object({ start: z.number(), end: z.number() }),
  quote: z.string(),
})

export type SourceLocator = z.infer<typeof locatorSchema>

type Context = { rows: AccountRows; files: StoredFiles; note: StoredRow<typeof notes> }

export function revisionOf({ text }: Pick<ReadText, 'text'>): string {
  return fnv1a(text).toString(36)
}

/** Tells the texts of a note apart: the id of the file, or the text's name if it isn't from a file. */
export const refOf = ({ name, file }: Pick<ReadText, 'name' | 'file'>) => file?.id ?? name

/** Returns a search match with the text around it. */
export function openHeldSource(context: Context, locator: unknown): HeldSourceOpenOutcome {
  const wanted = locatorSchema.safeParse(locator).data
  if (!wanted) return { outcome: 'invalid_destination' }
  const held = heldIn(context, wanted.ref)
  if (!held) return { outcome: 'source_unavailable' }
  const { ref, revision, range, quote } = wanted
  if (held.revision !== revision || !containsQuote(held, { range, quote })) {
    return { outcome: 'source_changed' }
  }
  const destination = { ref, fieldRevision: revision, format: HELD_TEXT_FORMAT, range }
  const passage = passageOf(context, held, { around: range, before: 1, after: 1 })
  return passage ? { outcome: 'text', destination, ...passage } : { outcome: 'invalid_destination' }
}

/** Returns more of the text around a match. Null if the text has changed or is gone. */
export function readHeldSource(
  context: Context,
  { ref, fieldRevision, around, before, after }: ReadHeldSourceRequest,
): HeldSourcePassage | null {
  const held = heldIn(context, ref)
  const isSame = held?.revision === fieldRevision
  return held && isSame ? passageOf(context, held, { around, before, after }) : null
}

/** In UTF-16 code units. An emoji can have more than ten. */
const MAX_CHARACTER_LENGTH = 50

type Held = { revision: string; lines: HeldLine[] }

function heldIn({ rows, files, note }: Context, ref: string): Held | null {
  const held = readTexts(rows, files, note.id).find((text) => refOf(text) === ref)
  return held ? { revision: revisionOf(held), lines: heldLines(held.text) } : null
}

const lineAt = ({ lines }: Held, { start, end }: HeldRange) =>
  lines.findIndex((line) => line.start <= start && start <= end && end <= line.end)

/**
 * Whether the text contains the quote at this position. Checks only the text near it, because splitting a whole book
 * into characters would block the server.
 */
function containsQuote(held: Held, { range, quote }: { range: HeldRange; quote: string }): boolean {
  const line = held.lines[lineAt(held, range)]
  if (!line) return false
  const start = Math.max(0, range.start - line.start - MAX_CHARACTER_LENGTH)
  const nearby = line.text.slice(start, range.end - line.start + MAX_CHARACTER_LENGTH)
  const offset = line.start + start
  return validateHeldTextProof(
    canonicalizeHeldText(nearby, { revision: held.revision, representation: 'plain' }),
    { range: { start: range.start - offset, end: range.end - offset }, quote },
  ).ok
}

type Stretch = { around: HeldRange; before: number; after: number }

function passageOf({ rows, note }: Context, held: Held, { around, before, after }: Stretch) {
  const at = lineAt(held, around)
  if (at === -1) return null
  const [from, to] = [Math.max(0, at - before), at + after + 1]
  const source = sourceOf(rows, note.id)
  return {
    descriptor: { title: source?.title ?? note.title, url: source?.url ?? null },
    blocks: held.lines.slice(from, to).map((line) => {
      return { id: `${held.revision}:${line.start}`, kind: 'paragraph', ...line }
    }),
    maps: [],
    hasBefore: from > 0,
    hasAfter: to < held.lines.length,
  }
}
