import type { ReactElement } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import type { BrowserColumns } from '../browserColumns'
import type { ScrollAnchor } from '../browserState'

/** A column of large names. One is selected, and what it holds shows beside it or below. */
export type NameListProps<Row extends { id: string }> = {
  rows: readonly Row[]
  selectedId: string | null
  columns: BrowserColumns
  /** The list in front. Those beside it show only while levels slide. */
  isInteractive: boolean
  /**
   * Where a list in one column begins. Later values come from the list itself and don't move it,
   * but for one without an anchor: a search or another order of the rows begins at the top.
   */
  scrollAnchor: ScrollAnchor<Row['id']>
  /** The list has come to rest somewhere else. */
  onScrolled(scroll: ScrollAnchor<Row['id']>): void
  /** A row was tapped. */
  onTap(id: Row['id']): void
  /** A row came to the front by scrolling. */
  onFocusSelect(id: Row['id']): void
  renderRow(row: Row, look: NameLook<Row['id']>): ReactElement
  /** What the row holds. */
  renderPanel(row: Row, style: StyleProp<ViewStyle>): ReactElement
  /** Stands under the last row. */
  footer: ReactElement | null
}

export type NameLook<Id extends string> = {
  isSelected: boolean
  /** Of the row's content. */
  width: number
  onSelect(id: Id): void
  style: StyleProp<ViewStyle>
}
