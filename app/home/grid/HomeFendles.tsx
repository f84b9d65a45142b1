import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { useState } from 'react'
import { NewFendleSheet } from '../../fendles/editor/NewFendleSheet'
import type { HomeSectionProps } from '../HomeSectionProps'
import { ResurfacedNote } from '../resurfaced/ResurfacedNote'
import { useRecentNotesStand } from '../useRecentNotes'
import { FendleGrid } from './FendleGrid'
import { useHomeFendles } from './useHomeFendles'
import { useHomeSort } from './useHomeSort'

/** The fendles at the top, as tiles, and below them an older note that has to do with one. */
export function HomeFendles({ now, tz }: HomeSectionProps) {
  const { data: fendles, isFetched, isError, refetch } = useHomeFendles(now)
  const { sort, chooseSort } = useHomeSort()
  const canStand = useRecentNotesStand()
  if (!canStand || sort === null) return null
  if (fendles && fendles.length > 0)
    return (
      <>
        <FendleGrid fendles={fendles} sort={sort} onChooseSort={chooseSort} />
        <ResurfacedNote now={now} tz={tz} />
      </>
    )
  if (isError) return <NotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
  return fendles && isFetched ? <NoFendles /> : null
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
