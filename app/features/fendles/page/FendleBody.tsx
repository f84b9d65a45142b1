import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { useRead } from '@fendles/app/base/library/useRead'
import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { type Fendle, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { pickCount } from '@fendles/app/parts/lists/filterRows'
import { type ListSheet, ListSheets } from '@fendles/app/parts/lists/ListSheets'
import { NothingMatches } from '@fendles/app/parts/lists/NothingMatches'
import { monthWording } from '@fendles/app/parts/lists/scrollLabel'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import {
  notesInFendleRead,
  openTasksInFendleRead,
  placesInFendleRead,
} from '@fendles/client/reads/fendles/fendlePage'
import { sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { doneTasksRead } from '@fendles/client/reads/tasks/taskReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'
import type { FendleLens } from './bodyItems'
import { emptyFendleWording } from './emptyFendleWording'
import { FendleBodyHead, showsMembers } from './FendleBodyHead'
import { FendleBodyRow } from './FendleBodyRow'
import { useFendleIds } from './useFendleIds'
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
            metaContext={{ now, zone, sortedBy: list.view.sort.by }}
            onLens={setLens}
          />
        )}
      />
      <ListSheets list={list} open={sheet} onClose={() => open(null)} />
    </>
  )
}

function FendleSkeleton() {
  return (
    <PlaceholderOrTrouble>
      <PageSkeleton rows={8} />
    </PlaceholderOrTrouble>
  )
}

type EmptyFendleProps = {
  fendleId: FendleId
  name: string
  lens: FendleLens
  onlyHere: boolean
  onShowAll(): void
}

/** Shown if a fendle has no notes, tasks or places, or if the selected chips hide them. */
function EmptyFendle({ fendleId, onShowAll, ...chosen }: EmptyFendleProps) {
  const all = { fendleId, onlyHere: false, limit: 1 }
  const fendleIds = useFendleIds(all)
  const contents = [
    useRead(notesInFendleRead(all)),
    useRead(sharedNotesRead({ kind: 'fendle', scope: all }, 1)),
    useRead(openTasksInFendleRead(all)),
    useRead(doneTasksRead(1, fendleIds)),
    useRead(placesInFendleRead(all)),
  ]
  const shelves = useThingShelves(fendleId)
  if (![...contents, shelves].every(({ isFetched }) => isFetched)) return null
  const isAllEmpty = contents.every(({ data }) => data.length === 0)
  // Places are listed on this page, other kinds on pages of their own.
  const kinds = shelves.data.flatMap(({ kind }) => (kind === 'place' ? [] : kind))
  const { showAll, ...wording } = emptyFendleWording({ ...chosen, isAllEmpty, kinds })
  const action =
    showAll === undefined
      ? { label: 'New note', onPress: () => openNewNote({ fendleId }) }
      : { label: showAll, onPress: onShowAll }
  return <EmptyState glyph={FendlesIcon} {...wording} action={action} testID="fendle-empty" />
}
