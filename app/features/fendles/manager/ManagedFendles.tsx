import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { useEditFendle } from '@fendles/app/parts/fendles/editor/useEditFendle'
import { useFendleCounts, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { fendleRows } from '@fendles/core/fendles/fendleRows'
import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'
import { ManagerDoors } from './ManagerDoors'
import { ManagerRow } from './ManagerRow'
import { ManagerSkeleton } from './ManagerSkeleton'

type Props = { onEdit(id: FendleId): void; onCreate(): void }

export function ManagedFendles({ onEdit, onCreate }: Props) {
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const { moveBy } = useEditFendle()
  const [closed, setClosed] = useState<readonly string[]>([])
  const rows = fendleRows(tree, { isOpen: (id) => !closed.includes(id) })

  function toggle(id: string): void {
    setClosed(closed.includes(id) ? closed.filter((other) => other !== id) : [...closed, id])
  }
  return (
    <FrameList
      data={rows}
      keyExtractor={({ fendle }) => fendle.id}
      head={<ManagerDoors />}
      foot={rows.length === 0 ? <NothingToManage onCreate={onCreate} /> : undefined}
      renderRow={(row) => (
        <ManagerRow
          row={row}
          noteCount={counts.get(row.fendle.id) ?? null}
          onPress={() => onEdit(row.fendle.id)}
          onToggleOpen={() => toggle(row.fendle.id)}
          onMove={(direction) => void moveBy(row.fendle, direction)}
        />
      )}
    />
  )
}

function NothingToManage({ onCreate }: { onCreate(): void }) {
  const { isFetched, isError, refetch } = useFendleTree()
  const isWaiting = useReadWait(!isFetched && !isError)
  if (isWaiting)
    return (
      <PlaceholderOrTrouble>
        <ManagerSkeleton />
      </PlaceholderOrTrouble>
    )
  if (isError) return <CouldNotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
  if (!isFetched) return null
  return (
    <EmptyState
      glyph={FendlesIcon}
      headline="No fendles yet"
      action={{ label: 'New fendle', onPress: onCreate }}
    />
  )
}
