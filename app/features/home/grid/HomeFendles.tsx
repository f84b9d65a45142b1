import { NewFendleSheet } from '@fendles/app/parts/fendles/editor/NewFendleSheet'
import { UnfiledDoor } from '@fendles/app/parts/notes/list/UnfiledDoor'
import { SharedWithMeList } from '@fendles/app/parts/sharing/SharedWithMeList'
import { useSharedWithMe } from '@fendles/app/parts/sharing/useSharedWithMe'
import { Button } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useState } from 'react'
import { useRecentNotes } from '../useRecentNotes'
import { FendleGrid } from './FendleGrid'
import type { HomeViewProps } from './homeViews'
import { TilesHead } from './TilesHead'
import { UnfiledNotes } from './UnfiledNotes'
import { useHomeFendles } from './useHomeFendles'
import { useHomeSort } from './useHomeSort'

export function HomeFendles({ now, onChooseView }: HomeViewProps) {
  const { data: fendles, isFetched, isError, refetch } = useHomeFendles(now)
  const { sort, setSort } = useHomeSort('fendles')
  const { data: notes } = useRecentNotes()
  const shared = useSharedWithMe()
  if (sort === null) return null
  const head = (
    <TilesHead
      view="fendles"
      onChooseView={onChooseView}
      sort={fendles && fendles.length > 1 ? sort : null}
      onChooseSort={setSort}
    />
  )
  // If the person has no recent notes, `RecentNotes` already shows what others share.
  const others = notes.length > 0 && (
    <SharedWithMeList title="Shared with you" fendles={shared.fendles} notes={[]} />
  )
  const areEmpty = fendles?.every(({ itemCount }) => itemCount === 0)
  if (fendles && fendles.length > 0)
    return (
      <>
        {head}
        {areEmpty && <UnfiledNotes now={now} />}
        <FendleGrid fendles={fendles} sort={sort} />
        {!areEmpty && <UnfiledDoor />}
        {others}
      </>
    )
  if (isError) return <CouldNotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
  // Without notes, there is nothing to put on a first fendle yet.
  if (!fendles || !isFetched || notes.length === 0) return null
  return (
    <>
      {head}
      <UnfiledNotes now={now} />
      <FirstFendle />
      {others}
    </>
  )
}

function FirstFendle() {
  const [isMaking, setMaking] = useState(false)
  return (
    <>
      <Button kind="secondary" label="New fendle" onPress={() => setMaking(true)} />
      <NewFendleSheet
        parent={isMaking ? { parentId: null } : null}
        onClose={() => setMaking(false)}
      />
    </>
  )
}
