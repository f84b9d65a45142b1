import type { FendleId } from '@fendles/core/ids/recordId'
import type { BrowserColumns } from './browserColumns'
import type { BrowserLevel } from './browserLevel'
import type { ScrollAnchor } from './browserState'

/**
 * What `FendleBrowserLevelPane` (`levels/`) draws one level with. The fendles themselves, their
 * colours and counts it reads with the hooks of `fendleReads`.
 */
export type LevelPaneProps = {
  level: BrowserLevel
  selectedId: string | null
  columns: BrowserColumns
  /** The level in front. Those beside it show only while the levels slide. */
  isInteractive: boolean
  /**
   * Where a list in one column begins. Later values come from the list itself and don't move it,
   * but for one without an anchor: a search or another order of the rows begins at the top.
   */
  scrollAnchor: ScrollAnchor
  /** The list has come to rest somewhere else. */
  onScrolled(scroll: ScrollAnchor): void
  /** A row was tapped. */
  onSelectFendle(id: FendleId): void
  /** A row came under the focus line by scrolling. */
  onFocusSelect(id: string): void
  /** Shows the level inside this fendle. */
  onExplore(id: string): void
  /** Shows the level in which a deeper fendle lies, with that one selected. */
  onOpenChild(id: FendleId): void
  /** The fendle's own page, with its notes. */
  onOpenContents(id: string): void
  onEditFendle(id: string): void
  /** Makes a fendle in this level. */
  onCreateFendle(): void
  onToggleEmptyFold(): void
  onClearSearch(): void
}
