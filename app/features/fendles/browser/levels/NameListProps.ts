import type { ReactElement } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import type { BrowserColumns } from '../browserColumns'
import type { ScrollAnchor } from '../browserState'

/**
 * A list of fendles or kinds of things, with large names. A preview of the selected row is shown
 * next to the list, or in the list below that row.
 */
export type NameListProps<Row extends { id: string }> = {
  rows: readonly Row[]
  selectedId: string | null
  columns: BrowserColumns
  /** False for neighbouring levels, which are only visible while the levels slide. */
  isInteractive: boolean
  /**
   * The scroll position when the list opens. Only used if the preview is in the list. Later changes
   * are ignored, except that the list scrolls to the top when `anchorId` becomes null.
   */
  scrollAnchor: ScrollAnchor<Row['id']>
  /** Only called if the preview is in the list. */
  onScrolled(scroll: ScrollAnchor<Row['id']>): void
  onTap(id: Row['id']): void
  /** A row was selected by scrolling to it. */
  onFocusSelect(id: Row['id']): void
  renderRow(row: Row, props: NameRowProps<Row['id']>): ReactElement
  renderPanel(row: Row, style: StyleProp<ViewStyle>): ReactElement
  /** Scrolls with the rows. Only shown if the preview is in the list. */
  head?: ReactElement
  footer: ReactElement | null
}

export type NameRowProps<Id extends string> = {
  isSelected: boolean
  width: number
  onSelect(id: Id): void
  style: StyleProp<ViewStyle>
  tabIndex?: 0 | -1
}
