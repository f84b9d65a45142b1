import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { type Fendle, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { pickCount } from '@fendles/app/parts/lists/filterRows'
import { type ListSheet, ListSheets } from '@fendles/app/parts/lists/ListSheets'
import { NothingMatches } from '@fendles/app/parts/lists/NothingMatches'
import { monthWording } from '@fendles/app/parts/lists/scrollLabel'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'
import { EmptyFendle } from './EmptyFendle'
import { FendleBodyHead, showsMembers } from './FendleBodyHead'
import { FendleBodyRow } from './FendleBodyRow'
import { FendleSkeleton } from './FendleSkeleton'
import type { FendlePageState } from './useFendlePage'
import type { FendleView } from './useFendleView'

type Props = { fendle: Fendle; view: FendleView; page: FendlePageState }

export function FendleBody({ fendle, view, page }: Props) {
  const { data: tree } = useFendleTree()
  const { lens, setLens, onlyHere, setOnlyHere, items, list, read } = page
  const { now, zone } = read.content
  const [sheet, setSheet] = useState<ListSheet | null>(null)
  const open = (next: ListSheet | null) => {
    setSheet(next)
    page.setFiltering(next?.kind === 'filter')
  }
  const takesLong = useReadWait(read.isReading)
  const pigment = fendlePigment(tree, fendle.id)

  function renderPlaceholder() {
    if (items.length > 0) return undefined
    if (read.isError)
      return (
        <CouldNotRead
          glyph={FendlesIcon}
          object="this fendle"
          line="Nothing has been lost."
          onRetry={read.refetch}
        />
      )
    if (read.isReading) return takesLong ? <FendleSkeleton /> : undefined
    const isNarrowed = lens !== 'all' || onlyHere
    const showAll = () => {
      setLens('all')
      setOnlyHere(false)
    }
    if (pickCount(list.view.filters) > 0) {
      const widen = isNarrowed
        ? { label: `Look in all of ${fendle.name}`, onPress: showAll }
        : undefined
      return <NothingMatches list={list} widen={widen} />
    }
    if (read.members.notes.length > 0 && showsMembers(page)) return undefined
    return (
      <EmptyFendle
        fendleId={fendle.id}
        name={fendle.name}
        lens={lens}
        onlyHere={onlyHere}
        onShowAll={showAll}
      />
    )
  }

  return (
    <>
      <FrameList
        data={items}
        extraData={[view, list.view.sort.by]}
        keyExtractor={({ key }) => key}
        getItemType={({ kind }) => kind}
        onEndReached={read.readMore}
        scrollLabel={(item) =>
          item.kind === 'note' ? monthWording(item.note.createdAt, zone) : null
        }
        head={
          <FendleBodyHead
            fendle={fendle}
            pigment={pigment}
            view={view}
            page={page}
            onSheet={open}
          />
        }
        foot={renderPlaceholder()}
        renderRow={(item) => (
          <FendleBodyRow
            item={item}
            view={view}
            days={{ now, zone, sortedBy: list.view.sort.by }}
            onLens={setLens}
          />
        )}
      />
      <ListSheets list={list} open={sheet} onClose={() => open(null)} />
    </>
  )
}
