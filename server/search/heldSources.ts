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
import type { TextToKeep } from '../sources/textsToKeep'
import type { AccountRows } from '../storage/accountRows'
import { paginateHeldText } from './held/heldPages'
import { canonicalizeHeldParts } from './held/heldParts'
import { validateHeldTextProof } from './held/heldProof'
import type { HeldRange, HeldText } from './held/heldText'
import { textsOfNote } from './noteTexts'

/** Finds a match again in words that the server holds for a note. Phones only hand it back. */
const locatorSchema = z.object({
  ref: z.string(),
  revision: z.string(),
  range: z.object({ start: z.number(), end: z.number() }),
  quote: z.string(),
})

export type SourceLocator = z.infer<typeof locatorSchema>

type Context = { rows: AccountRows; files: StoredFiles; note: StoredRow<typeof notes> }

/** The words as they are read, with a revision that changes with them. */
export function heldTextOf({ blocks }: TextToKeep): HeldText {
  const revision = fnv1a(JSON.stringify(blocks)).toString(36)
  const parts = blocks.map(({ text }, index) => ({ text, representation: 'plain', path: [index] }))
  return canonicalizeHeldParts(parts, { revision })
}

/** Opens a match with the passage around it. */
export function openHeldSource(context: Context, locator: unknown): HeldSourceOpenOutcome {
  const wanted = locatorSchema.safeParse(locator).data
  if (!wanted) return { outcome: 'invalid_destination' }
  const held = heldIn(context, wanted.ref)
  if (!held) return { outcome: 'source_unavailable' }
  const { ref, revision, range, quote } = wanted
  const isSame = held.fieldRevision === revision && validateHeldTextProof(held, { range, quote }).ok
  if (!isSame) return { outcome: 'source_changed' }
  const destination = { ref, fieldRevision: revision, format: held.format, range }
  const passage = passageOf(context, held, { around: range, before: 1, after: 1 })
  return passage ? { outcome: 'text', destination, ...passage } : { outcome: 'invalid_destination' }
}

/** More of the words around a match; null where they aren't there as they were. */
export function readHeldSource(
  context: Context,
  { ref, fieldRevision, around, before, after }: ReadHeldSourceRequest,
): HeldSourcePassage | null {
  const held = heldIn(context, ref)
  const isSame = held?.fieldRevision === fieldRevision
  return held && isSame ? passageOf(context, held, { around, before, after }) : null
}

function heldIn({ rows, files, note }: Context, ref: string): HeldText | null {
  const found = textsOfNote(rows, files, note).find(({ held }) => held?.wish === ref)
  return found?.held ? heldTextOf(found.held) : null
}

type Stretch = { around: HeldRange; before: number; after: number }

function passageOf({ rows, note }: Context, held: HeldText, { around, before, after }: Stretch) {
  // Between any two blocks with words stands the line end that parts them.
  const page = paginateHeldText(held, { around, before: 2 * before, after: 2 * after })
  if (!page.ok) return null
  const source = sourceOf(rows, note.id)
  const [first] = page.blocks
  const last = page.blocks.at(-1)
  return {
    descriptor: { title: source?.title ?? note.title, url: source?.url ?? null },
    blocks: page.blocks
      .filter(({ kind }) => kind !== 'separator')
      .map(({ id, kind, text, start, end }) => ({ id, kind, text, start, end })),
    maps: [],
    hasBefore: (first?.start ?? 0) > 0,
    hasAfter: (last?.end ?? 0) < held.text.length,
  }
}
