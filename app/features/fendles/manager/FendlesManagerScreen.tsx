import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import {
  FendleEditor,
  type FendleEditorSubject,
} from '@fendles/app/parts/fendles/editor/FendleEditor'
import { RecentChangesSheet } from '@fendles/app/parts/fendles/editor/RecentChangesSheet'
import { useEditFendle } from '@fendles/app/parts/fendles/editor/useEditFendle'
import {
  useDeletedFendles,
  useFendleCounts,
  useFendleTree,
} from '@fendles/app/parts/fendles/fendleReads'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { fendleRows } from '@fendles/core/fendles/fendleRows'
import { toggled } from '@fendles/core/values/toggled'
import { EmptyState, HeaderControl, ListGroup, Row } from '@fendles/design'
import { CapturePlusIcon, FendlesIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { CARET_SLOT } from '@fendles/design/pickers/TreeLead'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { SMART_FENDLES } from '../smart/openSmartFendle'
import { ManagerRow } from './ManagerRow'

export function FendlesManagerScreen() {
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const { moveBy } = useEditFendle()
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  const [closed, setClosed] = useState<ReadonlySet<string>>(new Set())
  const rows = fendleRows(tree, { isOpen: (id) => !closed.has(id) })
  const createFendle = () => setEdited({ kind: 'new', parentId: null })
  return (
    <SettingsPage
      title="Fendles"
      controls={<HeaderControl glyph={CapturePlusIcon} label="New fendle" onPress={createFendle} />}
    >
      <FrameList
        data={rows}
        keyExtractor={({ fendle }) => fendle.id}
        head={<ManagerDoors />}
        foot={rows.length === 0 ? <NothingToManage onCreate={createFendle} /> : undefined}
        renderRow={(row) => (
          <ManagerRow
            row={row}
            noteCount={counts.get(row.fendle.id) ?? null}
            onPress={() => setEdited({ kind: 'fendle', id: row.fendle.id })}
            onToggleOpen={() => setClosed(toggled(closed, row.fendle.id))}
            onMove={(direction) => void moveBy(row.fendle, direction)}
          />
        )}
      />
      <FendleEditor subject={edited} onClose={() => setEdited(null)} />
    </SettingsPage>
  )
}

function NothingToManage({ onCreate }: { onCreate(): void }) {
  const { isFetched, isError, refetch } = useFendleTree()
  const isWaiting = useReadWait(!isFetched && !isError)
  if (isWaiting) return <ManagerSkeleton />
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

function ManagerDoors() {
  const { data: deleted } = useDeletedFendles()
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <ListGroup extra={styles.doors}>
        <Row title="Smart fendles" chevron onPress={() => openPage(SMART_FENDLES)} />
        <Row
          title="Recent changes"
          trailing={deleted.length > 0 ? `${deleted.length} deleted` : undefined}
          chevron
          last
          onPress={() => setOpen(true)}
        />
      </ListGroup>
      <RecentChangesSheet visible={isOpen} onClose={() => setOpen(false)} />
    </>
  )
}

function ManagerSkeleton() {
  return (
    <PlaceholderOrTrouble>
      <PageSkeleton
        geometry={GEOMETRY}
        titleWidths={['54%', '38%', '66%', '45%', '59%', '33%', '50%']}
        accessibilityLabel="Loading your fendles"
      />
    </PlaceholderOrTrouble>
  )
}

const GEOMETRY = {
  height: 46,
  gap: 10,
  paddingHorizontal: grid.margin + CARET_SLOT,
  leadSize: 8,
  titleFontSize: 15,
}

const styles = StyleSheet.create({ doors: { marginBottom: space.s5 } })
