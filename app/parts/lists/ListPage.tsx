import { numberWording } from '@fendles/core/wording/count'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { Href } from 'expo-router'
import { type ReactElement, type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { isHeading } from './arrangeRows'
import { ControlBand } from './ControlBand'
import { type ListSheet, ListSheets } from './ListSheets'
import { ListStandIn } from './ListStandIn'
import type { ListRow } from './listTable'
import { type RowActions, RowWithActions } from './RowWithActions'
import { scrollLabel } from './scrollLabel'
import { TileRow, type TileSize, useTileColumns } from './TileRow'
import { type DrawnItem, isTileLine, tileLines } from './tileLines'
import type { List } from './useList'

type Props<Row extends ListRow> = {
  title: string
  /** Where the back button leads if there is no history. Not set on the first screen of a tab. */
  back?: Href
  controls?: ReactNode
  list: List<Row>
  renderRow(row: Row): ReactElement
  tiles?: TileSize
  actionsOf?(row: Row): RowActions | null
  /** Above the rows, and scrolls with them. Not for text fields, because it's recreated when the filters change. */
  head?: ReactElement
  /** A search field below the filters. */
  search?: ReactElement
  /** Shown if the list is empty. */
  nothing: ReactElement
  /** Called when the filter sheet opens or closes, so that data for its counts can be loaded. */
  onFiltering?(isFiltering: boolean): void
  testID: string
}

export function ListPage<Row extends ListRow>(props: Props<Row>) {
  const {
    title,
    back,
    controls,
    list,
    renderRow,
    tiles,
    actionsOf,
    head,
    search,
    nothing,
    onFiltering,
    testID,
  } = props
  const { table, view, context, source, items } = list
  const [sheet, setSheet] = useState<ListSheet | null>(null)
  const open = (next: ListSheet | null) => {
    setSheet(next)
    onFiltering?.(next?.kind === 'filter')
  }
  const isEmpty = source.isFetched && source.data.length === 0
  const hasRows = items.length > 0 && !list.isWaiting
  const columns = useTileColumns(tiles)
  const drawn: readonly DrawnItem<Row>[] = tiles
    ? tileLines(list.drawnItems, columns)
    : list.drawnItems
  const drawRow = (row: Row) => {
    const actions = actionsOf?.(row)
    if (!actions) return renderRow(row)
    return (
      <RowWithActions id={row.id} actions={actions}>
        {renderRow(row)}
      </RowWithActions>
    )
  }
  const drawItem = (item: DrawnItem<Row>) => {
    if (isTileLine(item)) {
      return <TileRow tiles={item.tiles} columns={columns} renderTile={drawRow} />
    }
    return isHeading(item) ? <SectionLabel label={item.heading} /> : drawRow(item)
  }
  return (
    <ScreenFrame
      testID={testID}
      title={title}
      eyebrow={countWording(list)}
      back={back}
      controls={controls}
      band={
        isEmpty ? undefined : (
          <View style={styles.band}>
            <View style={styles.controls}>
              <ControlBand
                table={table}
                view={view}
                context={context}
                source={source}
                onChange={list.change}
                onFilter={(field) => open({ kind: 'filter', field })}
                onSort={() => open({ kind: 'sort' })}
              />
            </View>
            {search}
          </View>
        )
      }
    >
      <FrameList<DrawnItem<Row>>
        key={list.arrangement}
        data={hasRows ? drawn : []}
        extraData={renderRow}
        keyExtractor={({ id }) => id}
        getItemType={(item) => (!isTileLine(item) && isHeading(item) ? 'heading' : 'row')}
        keepsScroll={!list.isAtTop}
        rowsAtOnce={tiles ? LINES_AT_ONCE : undefined}
        viewabilityConfig={ANY_VISIBLE_PART}
        onViewableItemsChanged={({ viewableItems: [first] }) => {
          // No row is visible while another screen covers the list. Keep the previous index then,
          // because details are only loaded for the rows around it.
          if (first)
            list.setFirstVisible(isTileLine(first.item) ? first.item.index : (first.index ?? 0))
        }}
        scrollLabel={(item) => {
          const row = isTileLine(item) ? item.tiles[0] : item
          if (!row) return null
          return isHeading(row) ? row.heading : scrollLabel(row, list)
        }}
        head={head}
        foot={hasRows ? undefined : <ListStandIn list={list} tiles={tiles} nothing={nothing} />}
        // Removes the page's margins, because each row has its own.
        renderRow={(item) => <View style={styles.row}>{drawItem(item)}</View>}
      />
      <ListSheets list={list} open={sheet} onClose={() => open(null)} />
    </ScreenFrame>
  )
}

/** For tiles: about as many lines as fit on a phone. */
const LINES_AT_ONCE = 3

const ANY_VISIBLE_PART = { minimumViewTime: 0, itemVisiblePercentThreshold: 0 }

function countWording<Row extends ListRow>({
  table,
  source,
  passing,
  isWaiting,
}: List<Row>): string {
  const total = source.data.length
  // A space keeps the line's height, so that the title doesn't move when the number appears.
  if (isWaiting || source.hasOnlyFirstRows || !source.isFetched || total === 0) return ' '
  const all = `${numberWording(total)} ${total === 1 ? table.noun : `${table.noun}s`}`
  return passing.length === total ? all : `${numberWording(passing.length)} of ${all}`
}

const styles = StyleSheet.create({
  band: { flex: 1, gap: space.s2 },
  controls: { flexDirection: 'row' },
  row: { marginHorizontal: -layout.gutter },
})
