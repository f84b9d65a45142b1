import { openShoppingList } from '@fendles/app/base/frame/navigation/openShoppingList'
import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { FendleTileRows } from '@fendles/app/parts/fendles/tiles/FendleTileRows'
import { NotesTile, type TileStyle } from '@fendles/app/parts/fendles/tiles/NotesTile'
import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { openShelf } from '@fendles/app/parts/things/openShelf'
import { shelfNouns, type ThingShelfKind } from '@fendles/app/parts/things/shelfNouns'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import { leftToBuyRead } from '@fendles/client/reads/recipes/shoppingList'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { EmptyState, ListGroup, Row } from '@fendles/design'
import { stationPigment } from '@fendles/design/colour/fendleColour'
import { BooksKindIcon, CartIcon } from '@fendles/design/glyphs/icons'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { kindPigments } from '@fendles/design/kinds'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import type { HomeSort, SortedTile } from './homeSorts'
import type { HomeViewProps } from './homeViews'
import { TilesHead } from './TilesHead'
import { useArrangement } from './useArrangement'
import { useHomeSort } from './useHomeSort'

export function HomeKinds({ onChooseView }: HomeViewProps) {
  const { data: kinds, isFetched, isError, refetch } = useHomeKinds()
  const { sort, setSort } = useHomeSort('library')
  return (
    <>
      <TilesHead
        view="library"
        onChooseView={onChooseView}
        sort={kinds.length > 1 ? sort : null}
        onChooseSort={setSort}
      />
      <ShoppingRow />
      {sort && kinds.length > 0 && <KindGrid kinds={kinds} sort={sort} />}
      {kinds.length === 0 && isError && (
        <CouldNotRead glyph={BooksKindIcon} object="your library" onRetry={refetch} />
      )}
      {kinds.length === 0 && isFetched && <NoKinds />}
    </>
  )
}

function NoKinds() {
  return (
    <EmptyState
      glyph={BooksKindIcon}
      headline="Nothing to sort yet"
      line="Recipes, books, places, files and the like show here once you save some."
      testID="no-kinds"
    />
  )
}

function ShoppingRow() {
  const { secondary } = useTheme().color
  const { data } = useRead(leftToBuyRead())
  const left = data[0]?.left ?? 0
  return (
    <ListGroup>
      <Row
        title={SHOPPING_WORDING.shoppingList}
        lead={<CartIcon color={secondary} size={icon.row} />}
        trailing={left > 0 ? SHOPPING_WORDING.left(left) : undefined}
        chevron
        last
        onPress={openShoppingList}
        testID="home-shopping"
      />
    </ListGroup>
  )
}

type KindGridProps = { kinds: readonly KindTile[]; sort: HomeSort }

function KindGrid({ kinds, sort }: KindGridProps) {
  const { rows } = useArrangement(kinds, sort, { areCounted: true })
  return (
    <FendleTileRows
      rows={rows}
      renderTile={(id, look) => {
        const kind = kinds.find((other) => other.id === id)
        return kind && <ShelfTile kind={kind} {...look} />
      }}
    />
  )
}

function ShelfTile({ kind, ...look }: TileStyle & { kind: KindTile }) {
  const { id, name, itemCount } = kind
  const { secondary } = useTheme().color
  const Glyph = kindGlyphs[id]
  const station = kindPigments[id]
  return (
    <NotesTile
      {...look}
      name={name}
      itemCount={itemCount}
      noun={shelfNouns[id]}
      pigment={station && stationPigment(station)}
      renderIcon={(size) => <Glyph size={size} color={secondary} />}
      onPress={() => openShelf(id)}
      testID={`kind-tile-${id}`}
    />
  )
}

type KindTile = SortedTile & { id: ThingShelfKind }

/** One tile for each kind that the library contains, except notes and tasks. */
function useHomeKinds(): ReadResult<KindTile[]> {
  const { data: shelves, ...read } = useThingShelves()
  const data = shelves.map(({ kind, count, lastActivityAt }) => ({
    id: kind,
    name: libraryKinds[kind].wording.many,
    itemCount: count,
    lastActivityAt,
  }))
  return { ...read, data }
}
