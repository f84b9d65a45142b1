import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { BrowserLevel } from './browserLevel'
import type { NameListProps } from './levels/NameListProps'

export type LevelPaneProps = Omit<
  NameListProps<Fendle>,
  'rows' | 'onTap' | `render${string}` | 'footer'
> & {
  level: BrowserLevel
  /** A row was tapped. */
  onSelectFendle(id: FendleId): void
  /** Opens the level with this fendle's children. */
  onExplore(id: string): void
  /** Opens the level that contains a deeper fendle, and selects that fendle. */
  onOpenChild(id: FendleId): void
  /** Opens the fendle's own page, which shows its notes. */
  onOpenContents(id: string): void
  onEditFendle(id: string): void
  onCreateFendle(): void
  onToggleEmptyFold(): void
  onClearSearch(): void
}
