import type { NoteId } from '@fendles/core/ids/recordId'
import type { HeldSourcePassage } from '@fendles/core/wire/heldSources'
import type { FoundFile } from '@fendles/core/wire/search'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { api } from '../../base/api/api'
import { SourceGoneError } from './sourceFailure'

/** A match in a page or file that only the server has read. */
export type FoundSource = {
  noteId: NoteId
  sourceLocator: unknown
  /** Used as the title if the source has none. */
  label: string
  /** The file that contains the match, if it isn't a page. */
  file?: FoundFile
}

export type Passage = Pick<HeldSourcePassage, 'blocks' | 'hasBefore' | 'hasAfter'> & {
  title: string | null
  /** The position of the match in the whole text. */
  range: { start: number; end: number }
}

type BlockCounts = { before: number; after: number }

const MORE_BLOCKS = 5
/** How many blocks before and after a match the server returns when the match is opened. */
const INITIAL_BLOCKS: BlockCounts = { before: 1, after: 1 }

export function useSourcePassage(source: FoundSource) {
  const [blockCounts, setBlockCounts] = useState(INITIAL_BLOCKS)
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ['search', 'source', source, blockCounts],
    queryFn: ({ signal }) => readPassage(source, blockCounts, signal),
    retry: false,
    gcTime: 0,
  })
  // The text stays while more of it is loaded, and if that fails.
  const [latest, setLatest] = useState<Passage>()
  if (data && data !== latest) setLatest(data)
  return {
    passage: data ?? latest,
    error,
    isReading: isFetching,
    refetch: () => void refetch(),
    readMore: (side: keyof BlockCounts) =>
      setBlockCounts({ ...blockCounts, [side]: blockCounts[side] + MORE_BLOCKS }),
  }
}

async function readPassage(
  { noteId, sourceLocator }: FoundSource,
  { before, after }: BlockCounts,
  signal: AbortSignal,
): Promise<Passage> {
  const opened = await api.openHeldSource(noteId, sourceLocator, signal)
  if (opened.outcome !== 'text' && opened.outcome !== 'media') {
    throw new SourceGoneError(opened.outcome)
  }
  const { range, ...held } = opened.destination
  const read =
    before === INITIAL_BLOCKS.before && after === INITIAL_BLOCKS.after
      ? opened
      : await api.readHeldSource(
          noteId,
          { ...held, view: 'canonical', around: range, before, after },
          signal,
        )
  if (read.blocks.length === 0) throw new SourceGoneError('source_unavailable')
  const title = read.descriptor?.title
  return { ...read, range, title: typeof title === 'string' && title !== '' ? title : null }
}
