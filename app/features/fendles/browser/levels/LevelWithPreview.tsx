import { useFendleCounts, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { useFendleSharing } from '@fendles/app/parts/sharing/useFendleSharing'
import type { LevelPaneProps } from '../LevelPaneProps'
import { EmptyLevel } from './EmptyLevel'
import { FendlePreviewPanel } from './FendlePreviewPanel'
import { FendleRow } from './FendleRow'
import { LevelFooter } from './LevelFooter'
import { NameList } from './NameList'

export function LevelWithPreview(props: LevelPaneProps) {
  const { rows, matchPaths } = props.level
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const sharingOf = useFendleSharing()
  if (rows.length === 0) return <EmptyLevel {...props} />
  return (
    <NameList
      {...props}
      rows={rows}
      onTap={props.onSelectFendle}
      renderRow={(fendle, rowProps) => (
        <FendleRow
          {...rowProps}
          fendle={fendle}
          tree={tree}
          noteCount={counts.get(fendle.id)}
          sharing={sharingOf(fendle.id)}
          matchPath={matchPaths.get(fendle.id)}
          onEdit={props.onEditFendle}
        />
      )}
      renderPanel={(fendle, style) => (
        <FendlePreviewPanel
          {...props}
          fendle={fendle}
          matchPath={matchPaths.get(fendle.id)}
          style={style}
        />
      )}
      footer={<LevelFooter {...props} />}
    />
  )
}
