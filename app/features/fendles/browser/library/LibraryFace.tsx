import { openSearch } from '@fendles/app/base/frame/navigation/openSearch'
import { combineReads } from '@fendles/app/base/library/combineReads'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { OrderSheet } from '@fendles/app/parts/lists/OrderSheet'
import { openShelf } from '@fendles/app/parts/things/openShelf'
import { type ShelfKind, shelfNouns } from '@fendles/app/parts/things/shelfNouns'
import { type ShelfSort, shelfSorts } from '@fendles/app/parts/things/shelfSorts'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import { noteCountRead } from '@fendles/client/reads/notes/noteLists'
import { openTaskCountRead } from '@fendles/client/reads/tasks/taskReads'
import { count } from '@fendles/core/wording/count'
import { EmptyState } from '@fendles/design'
import { SortControl } from '@fendles/design/chips/SortControl'
import { BooksKindIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { kindMark } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrowserLoading } from '../BrowserLoading'
import type { BrowserColumns } from '../browserColumns'
import { NameList } from '../levels/NameList'
import { NameRow, RowMetric } from '../levels/NameRow'
import { FIRST_LIBRARY_VIEW, type LibraryView, type ShelfRow, shelfRows } from './libraryView'
import { ShelfPanel } from './ShelfPanel'

type Props = {
  view: LibraryView
  onChange(change: Partial<LibraryView>): void
  columns: BrowserColumns
}

/** The kinds of things in the library, with a preview of the newest of each kind. */
export function LibraryFace({ view, onChange, columns }: Props) {
  const { data: counts, isFetched, isError, refetch } = useShelfCounts()
  const isWaiting = useReadWait(!isFetched && !isError)
  const rows = shelfRows(counts, view)
  if (isWaiting)
    return (
      <PlaceholderOrTrouble>
        <BrowserLoading columns={columns} label="Loading your library" />
      </PlaceholderOrTrouble>
    )
  if (!isFetched)
    return isError && <CouldNotRead glyph={BooksKindIcon} object="your library" onRetry={refetch} />
  if (rows.length === 0) {
    const text = view.query.trim()
    return (
      <EmptyState
        glyph={SearchIcon}
        headline={`No kind is called “${text}”`}
        // The person may be looking for a single book, not for the list of books.
        action={{ label: 'Search your notes', onPress: () => openSearch({ text }) }}
      />
    )
  }
  return (
    <>
      <ShelfOrder sort={view.sort} onSelect={(sort) => onChange({ sort })} />
      <Shelves rows={rows} view={view} onChange={onChange} columns={columns} />
    </>
  )
}

function Shelves({ rows, view, onChange, columns }: Props & { rows: readonly ShelfRow[] }) {
  const theme = useTheme()
  const selected = rows.find(({ id }) => id === view.selectedId) ?? rows[0]
  const select = (id: ShelfKind) => onChange({ selectedId: id })
  return (
    <NameList
      rows={rows}
      selectedId={selected?.id ?? null}
      columns={columns}
      isInteractive
      scrollAnchor={AT_TOP}
      onScrolled={doNothing}
      onTap={(id) => (id === selected?.id ? openShelf(id) : select(id))}
      onFocusSelect={select}
      renderRow={({ id, name, count: total }, rowProps) => (
        <NameRow
          {...rowProps}
          id={id}
          name={name}
          marker={kindMark(theme, id)}
          spokenLabel={`${name}, ${count(total, shelfNouns[id])}`}
          testID={`shelf-${id}`}
        >
          <RowMetric glyph={kindGlyphs[id]} figure={total} />
        </NameRow>
      )}
      renderPanel={(row, style) => <ShelfPanel row={row} style={style} />}
      footer={null}
    />
  )
}

const AT_TOP = { anchorId: null, anchorOffset: 0 }
const doNothing = () => {}

type ShelfOrderProps = { sort: ShelfSort; onSelect(sort: ShelfSort): void }

const sorts = Object.keys(shelfSorts) as ShelfSort[]

function ShelfOrder({ sort, onSelect }: ShelfOrderProps) {
  const [isOpen, setOpen] = useState(false)
  return (
    <View style={styles.row}>
      <SortControl
        label={shelfSorts[sort]}
        isDefault={sort === FIRST_LIBRARY_VIEW.sort}
        onPress={() => setOpen(true)}
        testID="shelf-sort"
      />
      <OrderSheet
        visible={isOpen}
        orders={sorts}
        labels={shelfSorts}
        current={sort}
        onSelect={onSelect}
        onClose={() => setOpen(false)}
        testID="shelf-sort-sheet"
      />
    </View>
  )
}

function useShelfCounts(): ReadResult<Map<ShelfKind, number>> {
  const things = useThingShelves()
  const notes = useRead(noteCountRead('all'))
  const tasks = useRead(openTaskCountRead())
  return {
    data: new Map<ShelfKind, number>([
      ...things.data.map((shelf) => [shelf.kind, shelf.count] as const),
      ['note', notes.data[0]?.count ?? 0],
      ['task', tasks.data[0]?.count ?? 0],
    ]),
    ...combineReads(things, notes, tasks),
  }
}

const styles = StyleSheet.create({
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    paddingHorizontal: layout.gutter,
  },
})
