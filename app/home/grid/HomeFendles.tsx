import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { useState } from 'react'
import { NewFendleSheet } from '../../fendles/editor/NewFendleSheet'
import { useRecentNotes } from '../useRecentNotes'
import { FendleGrid } from './FendleGrid'
import type { FaceProps } from './homeFaces'
import { TilesHead } from './TilesHead'
import { useHomeFendles } from './useHomeFendles'
import { useHomeSort } from './useHomeSort'

/** The fendles at the top. */
export function HomeFendles({ now, onChooseFace }: FaceProps) {
  const { data: fendles, isFetched, isError, refetch } = useHomeFendles(now)
  const { sort, chooseSort } = useHomeSort('fendles')
  const { data: notes } = useRecentNotes()
  if (sort === null) return null
  const head = (
    <TilesHead
      face="fendles"
      onChooseFace={onChooseFace}
      sort={fendles && fendles.length > 1 ? sort : null}
      onChooseSort={chooseSort}
    />
  )
  if (fendles && fendles.length > 0)
    return (
      <>
        {head}
        <FendleGrid fendles={fendles} sort={sort} />
      </>
    )
  if (isError) return <NotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
  if (!fendles || !isFetched) return null
  return (
    <>
      {notes.length > 0 && head}
      <NoFendles />
    </>
  )
}

function NoFendles() {
  const [isMaking, setMaking] = useState(false)
  return (
    <>
      <EmptyState
        glyph={FendlesIcon}
        headline="No fendles yet"
        line="A fendle keeps together what belongs together: a trip, a garden, a band."
        action={{ label: 'New fendle', onPress: () => setMaking(true) }}
        testID="no-fendles"
      />
      <NewFendleSheet
        place={isMaking ? { parentId: null } : null}
        onClose={() => setMaking(false)}
      />
    </>
  )
}
