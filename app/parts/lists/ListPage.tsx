import { numberWording } from '@fendles/core/wording/count'
import { layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { Href } from 'expo-router'
import { type ReactElement, type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { isHeading, type ListItem } from './arrangeRows'
import { ControlBand } from './ControlBand'
import { type ListSheet, ListSheets } from './ListSheets'
import { ListStandIn } from './ListStandIn'
import type { ListRow } from './listTable'
import type { List } from './useList'

type Props<Row extends ListRow> = {
  title: string
  /** Where the page leads back to when there is nothing to go back to. */
  back: Href
  /** The round buttons at the end of the title. */
  controls?: ReactNode
  list: List<Row>
  renderRow(row: Row): ReactElement
  /** Where in the list a row is, for whoever goes through it quickly. */
  scrollLabel?(row: Row): string | null
  /** Stands above the rows and scrolls away with them. */
  head?: ReactElement
  /** Stands for a list that holds nothing at all. */
  nothing: ReactElement
  /** The filter sheet opens or closes; its counts need more of the rows than the list itself. */
  onFiltering(isFiltering: boolean): void
  testID: string
}

/** A page of the library: a long list with what sorts and filters it. */
export function ListPage<Row extends ListRow>(props: Props<Row>) {
  const {
    title,
    back,
    controls,
    list,
    renderRow,
    scrollLabel,
    head,
    nothing,
    onFiltering,
    testID,
  } = props
  const { table, view, around, source, items } = list
  const [sheet, setSheet] = useState<ListSheet | null>(null)
  const open = (next: ListSheet | null) => {
    setSheet(next)
    onFiltering(next?.kind === 'filter')
  }
  const isEmpty = source.isFetched && source.data.length === 0
  const hasRows = items.length > 0 && !list.isWaiting
  return (
    <ScreenFrame
      testID={testID}
      title={title}
      eyebrow={countWording(list)}
      back={back}
      controls={controls}
      band={
        isEmpty ? undefined : (
          <ControlBand
            table={table}
            view={view}
            around={around}
            source={source}
            onChange={list.change}
            onFilter={(field) => open({ kind: 'filter', field })}
            onSort={() => open({ kind: 'sort' })}
          />
        )
      }
    >
      <FrameList<ListItem<Row>>
        key={list.arrangement}
        data={hasRows ? list.drawnItems : []}
        extraData={renderRow}
        keyExtractor={({ id }) => id}
        getItemType={(item) => (isHeading(item) ? 'heading' : 'row')}
        keepsScroll={!list.isAtTop}
        viewabilityConfig={SEEN_AT_ONCE}
        onViewableItemsChanged={({ viewableItems: [first] }) => {
          // Under another screen nothing is in view, and the list has to keep its rows all the same.
          if (first) list.showFrom(first.index ?? 0)
        }}
        scrollLabel={(item) => (isHeading(item) ? item.heading : (scrollLabel?.(item) ?? null))}
        head={head}
        foot={hasRows ? undefined : <ListStandIn list={list} nothing={nothing} />}
        renderRow={(item) => (
          // Rows have the screen's margins in themselves.
          <View style={styles.row}>
            {isHeading(item) ? <SectionLabel label={item.heading} /> : renderRow(item)}
          </View>
        )}
      />
      <ListSheets list={list} open={sheet} onClose={() => open(null)} />
    </ScreenFrame>
  )
}

const SEEN_AT_ONCE = { minimumViewTime: 0, itemVisiblePercentThreshold: 0 }

/** "1,204 notes", or "12 of 1,204 notes" while filters narrow the list. */
function countWording<Row extends ListRow>({
  table,
  source,
  passing,
  isWaiting,
}: List<Row>): string {
  const total = source.data.length
  // Keeps its line, so that the title doesn't move when the number comes.
  if (isWaiting || source.isBeginning || !source.isFetched || total === 0) return ' '
  const all = `${numberWording(total)} ${total === 1 ? table.noun : `${table.noun}s`}`
  return passing.length === total ? all : `${numberWording(passing.length)} of ${all}`
}

const styles = StyleSheet.create({ row: { marginHorizontal: -layout.gutter } })
