import { openSearch } from '@fendles/app/base/frame/navigation/openSearch'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { openShelf } from '@fendles/app/parts/things/openShelf'
import type { ShelfKind } from '@fendles/app/parts/things/shelfNouns'
import { EmptyState } from '@fendles/design'
import { BooksKindIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { BrowserLoading } from '../BrowserLoading'
import type { BrowserColumns } from '../browserColumns'
import { NameList } from '../levels/NameList'
import { type LibraryView, type ShelfRow, shelfRows } from './libraryView'
import { ShelfName } from './ShelfName'
import { ShelfOrder } from './ShelfOrder'
import { ShelfPanel } from './ShelfPanel'
import { useShelfCounts } from './useShelfCounts'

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
      renderRow={(row, rowProps) => <ShelfName {...rowProps} row={row} />}
      renderPanel={(row, style) => <ShelfPanel row={row} style={style} />}
      footer={null}
    />
  )
}

const AT_TOP = { anchorId: null, anchorOffset: 0 }
const doNothing = () => {}
