import { useFendle } from '@fendles/app/parts/fendles/fendleReads'
import { EmptyState } from '@fendles/design'
import { FendlesIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import type { LevelPaneProps } from '../LevelPaneProps'

export function EmptyLevel({ level, onCreateFendle, onClearSearch }: LevelPaneProps) {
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
