import { EmptyState } from '@fendles/design'
import { BooksKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import type { HomeViewProps } from './homeViews'
import { KindGrid } from './KindGrid'
import { ShoppingRow } from './ShoppingRow'
import { TilesHead } from './TilesHead'
import { useHomeKinds } from './useHomeKinds'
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
