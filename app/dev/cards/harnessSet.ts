import { at } from '@fendles/core/values/at'
import { noteBlockContent } from './noteBlockContent'
import type { NoteCardSample } from './noteCardSample'

export type TimedBlocks = 'pictures' | 'pins' | 'live-maps'

type Timed = { blocks: TimedBlocks; length: number }

/** Repeats the samples that show the requested blocks until there are `length` of them. */
export function harnessSet(
  samples: readonly NoteCardSample[],
  { blocks, length }: Timed,
): NoteCardSample[] {
  const candidates = blocks === 'pictures' ? samples : samples.map(withPlacesOnly)
  const tile = blocks === 'pictures' ? 'picture' : 'map'
  const fit = candidates.filter((sample) =>
    noteBlockContent(sample).some(({ kind }) => kind === tile),
  )
  if (fit.length === 0) return []
  return Array.from({ length }, (_, index) => at(fit, index % fit.length))
}

function withPlacesOnly(sample: NoteCardSample): NoteCardSample {
  const things = sample.things.filter(({ kind }) => kind === 'place')
  return { ...sample, imageUrl: null, things }
}
