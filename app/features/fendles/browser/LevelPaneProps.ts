import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { BrowserLevel } from './browserLevel'
import type { NameListProps } from './levels/NameListProps'

/**
 * What `FendleBrowserLevelPane` (`levels/`) draws one level with. The fendles themselves, their
 * colours and counts it reads with the hooks of `fendleReads`.
 */
export type LevelPaneProps = Omit<
  NameListProps<Fendle>,
  'rows' | 'onTap' | `render${string}` | 'footer'
> & {
  level: BrowserLevel
  /** A row was tapped. */
  onSelectFendle(id: FendleId): void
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
