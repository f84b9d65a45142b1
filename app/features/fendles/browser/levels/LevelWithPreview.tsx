import { useFendle, useFendleCounts, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { useFendleSharing } from '@fendles/app/parts/sharing/useFendleSharing'
import { EmptyState } from '@fendles/design'
import { FendlesIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import type { LevelPaneProps } from '../LevelPaneProps'
import { FendlePreviewPanel } from './FendlePreviewPanel'
import { FendleRow } from './FendleRow'
import { LevelFooter } from './LevelFooter'
import { NameList } from './NameList'
import { SharedMatches, useSharedMatches } from './SharedMatches'

export function LevelWithPreview(props: LevelPaneProps) {
  const { rows, matchPaths } = props.level
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const sharingOf = useFendleSharing()
  const sharedMatches = useSharedMatches(props.level)
  if (rows.length === 0 && sharedMatches.length > 0)
    return <SharedMatches fendles={sharedMatches} />
  if (rows.length === 0)
    return (
      <>
        {props.head}
        <EmptyLevel {...props} />
      </>
    )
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
      footer={
        <>
          <SharedMatches fendles={sharedMatches} />
          <LevelFooter {...props} />
        </>
      }
    />
  )
}

function EmptyLevel({ level, onCreateFendle, onClearSearch }: LevelPaneProps) {
  const { data: parent } = useFendle(level.parentId)
  const query = level.query.trim()
  if (query !== '')
    return (
      <EmptyState
        glyph={SearchIcon}
        headline={`No fendle ${parent ? `in ${parent.name} ` : ''}matches “${query}”`}
        action={{ label: 'Clear search', onPress: onClearSearch }}
      />
    )
  return (
    <EmptyState
      glyph={FendlesIcon}
      headline={parent ? `No fendles in ${parent.name}` : 'No fendles yet'}
      line="Add some to divide your notes into smaller groups."
      action={{ label: 'New fendle', onPress: onCreateFendle }}
    />
  )
}
