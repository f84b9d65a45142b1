import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { urlHost } from '@fendles/core/links/webAddress'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { count } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { spoken } from '@fendles/core/wording/spoken'
import { type FendlePigment, pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import type { Moment } from '../../base/dates/useMoment'
import { hasFilingFailed } from '../../parts/notes/progress/filingState'
import { type NoteProgress, noteProgressWording } from '../../parts/notes/progress/noteProgress'
import { recentCardView } from '../../parts/notes/recentCard'
import { type CardFacts, type CardThing, cardThings } from './cardFacts'

export type NoteCardSample = {
  note: RecentNote
  pigment: FendlePigment | null
  title: string
  excerpt: string | null
  /** The note's date, and the name of its fendle or the place where it was written. */
  meta: string
  /** Says that the Librarian wasn't sure about the fendle. */
  guessMark: string | null
  /** The progress of filing. If it is set, cards show it instead of `meta` and `guessMark`. */
  work: NoteCardWork | null
  openTasks: number
  /** What the note is about: the first thing it mentions, and the website it was saved from. */
  subject: { kind: ThingKind | null; name: string | null; host: string | null }
  /** The picture of the linked page. */
  imageUrl: string | null
  things: CardThing[]
}

type NoteCardWork = { label: string; hasFailed: boolean }

type Context = Moment & {
  facts: CardFacts
  progress: NoteProgress | null
  /** The colour of the fendle on whose page the card is shown. */
  pigment: FendlePigment | null
}

export function noteCardSample(
  note: RecentNote,
  { facts, now, zone, ...context }: Context,
): NoteCardSample {
  const noteWithPlace = { ...note, fendleName: note.fendleName ?? facts.placeLabel }
  const { title, preview, meta, guessMark } = recentCardView(noteWithPlace, now, zone)
  const things = cardThings(facts)
  // Prefer things other than tasks, because the card already shows the number of tasks.
  const subject = things.find(({ kind }) => kind !== 'task') ?? things[0]
  return {
    note,
    pigment: context.pigment ?? pigmentOfStoredColour(note.fendleColor),
    title,
    excerpt: preview.map(({ text }) => text).join(' ') || null,
    meta,
    guessMark,
    work: noteCardWork(facts, context.progress),
    openTasks: note.openTasks,
    subject: {
      kind: subject?.kind ?? null,
      name: subject?.name ?? null,
      host: urlHost(note.sourceUrl),
    },
    imageUrl: noteCardImageUrl(note.enrichment),
    things,
  }
}

function noteCardWork(filing: CardFacts, progress: NoteProgress | null): NoteCardWork | null {
  if (progress)
    return { label: noteProgressWording(progress), hasFailed: progress.kind === 'stuck' }
  return hasFilingFailed(filing) ? { label: 'Couldn’t file this yet', hasFailed: true } : null
}

function noteCardImageUrl(enrichment: string | null): string | null {
  const url = enrichmentOf(enrichment)?.imageUrl
  return (typeof url === 'string' && url.trim()) || null
}

/** Adds the number of open tasks, for designs that don't show tasks anywhere else. */
export function metaWithTasks({
  meta,
  openTasks,
}: Pick<NoteCardSample, 'meta' | 'openTasks'>): string {
  return factLine([meta, openTasks > 0 && count(openTasks, 'task')]) ?? ''
}

export function spokenNoteCard(
  { title, work, meta }: NoteCardSample,
  spokenTiles: string[] = [],
): string {
  return spoken([title, ...spokenTiles, work?.label ?? meta])
}
