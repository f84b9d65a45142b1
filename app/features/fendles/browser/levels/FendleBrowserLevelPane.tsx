import { useScreenReader } from '../../../../base/frame/chrome/useScreenReader'
import type { LevelPaneProps } from '../LevelPaneProps'
import { EmptyLevel } from './EmptyLevel'
import { LevelBesidePreview } from './LevelBesidePreview'
import { LevelWithPreview } from './LevelWithPreview'

/** One level of the tree, with a look into the selected fendle. */
export function FendleBrowserLevelPane(props: LevelPaneProps) {
  // Read aloud, a preview belongs right after its row, and scrolling mustn't select.
  const isBeside = !useScreenReader() && props.columns.mode === 'two'
  if (props.level.rows.length === 0) return <EmptyLevel {...props} />
  const Level = isBeside ? LevelBesidePreview : LevelWithPreview
  return <Level {...props} />
}
