import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'

/** A fendle that a thing is on. */
type Filing = { fendleId: FendleId; sortOrder: number | null; rootName: string | null }

type NoteOfFiling = { noteId: NoteId; noteTitle: string | null; noteContent: string | null }

/** The note through which a thing came to a fendle. */
export type FromNote = { noteId: NoteId; title: string | null; content: string | null }

type Source = { source: 'direct'; fromNote: null } | { source: 'note'; fromNote: FromNote }

type ChipRow = Filing & { name: string; path: string; rootId: string; assignedBy: string | null }

export type FendleChip = Omit<ChipRow, 'sortOrder'> & Source

/** The fendles on a thing's page: its own and those of its notes. */
export function thingFendleChips(
  direct: readonly ChipRow[],
  fromNotes: readonly (ChipRow & NoteOfFiling)[],
): FendleChip[] {
  return ownAndInherited(direct, fromNotes, ({ name }) => name).map(({ filing, ...source }) => {
    const { fendleId, name, path, rootId, rootName, assignedBy } = filing
    return { fendleId, name, path, rootId, rootName, assignedBy, ...source }
  })
}

type MembershipRow = Filing & { leafName: string | null }

export type PlaceMembership = { fendleId: FendleId } & Source

export function placeFendleMemberships(
  direct: readonly MembershipRow[],
  fromNotes: readonly (MembershipRow & NoteOfFiling)[],
): PlaceMembership[] {
  const filings = ownAndInherited(direct, fromNotes, ({ leafName }) => leafName)
  return filings.map(({ filing, ...source }) => ({ fendleId: filing.fendleId, ...source }))
}

const names = new Intl.Collator(undefined, { sensitivity: 'base' })

/** A thing's own filings and, once each, the further fendles of its notes, as the tree orders them. */
function ownAndInherited<Row extends Filing>(
  direct: readonly Row[],
  fromNotes: readonly (Row & NoteOfFiling)[],
  nameOf: (filing: Row) => string | null,
): ({ filing: Row } & Source)[] {
  const taken = new Set(direct.map(({ fendleId }) => fendleId))
  const inherited = fromNotes.filter(({ fendleId }) => {
    const isNew = !taken.has(fendleId)
    taken.add(fendleId)
    return isNew
  })
  const filings: ({ filing: Row } & Source)[] = [
    ...direct.map((filing) => ({ filing, source: 'direct' as const, fromNote: null })),
    ...inherited.map((filing) => ({
      filing,
      source: 'note' as const,
      fromNote: {
        noteId: filing.noteId,
        title: filing.noteTitle,
        content: filing.noteContent,
      },
    })),
  ]
  return filings.sort(
    ({ filing: a }, { filing: b }) =>
      (a.sortOrder ?? 0) - (b.sortOrder ?? 0) ||
      names.compare(a.rootName ?? '', b.rootName ?? '') ||
      names.compare(nameOf(a) ?? '', nameOf(b) ?? ''),
  )
}

type PlaceFiling = { thingId: ThingId; fendleId: FendleId }

export type PlaceSources = { direct: string[]; fromNotes: string[] }

/** For many places at once. Each of `placeIds` has an entry, on a fendle or not. */
export function placeFendleSources(
  direct: readonly PlaceFiling[],
  fromNotes: readonly PlaceFiling[],
  placeIds: readonly string[] = [],
): Map<string, PlaceSources> {
  const sources = new Map<string, PlaceSources>()
  function sourcesOf(placeId: string): PlaceSources {
    const known = sources.get(placeId) ?? { direct: [], fromNotes: [] }
    sources.set(placeId, known)
    return known
  }
  for (const id of placeIds) sourcesOf(id)
  for (const { thingId, fendleId } of direct) sourcesOf(thingId).direct.push(fendleId)
  for (const { thingId, fendleId } of fromNotes) sourcesOf(thingId).fromNotes.push(fendleId)
  return sources
}
