import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { useRead } from '@fendles/app/base/library/useRead'
import {
  FendleEditor,
  type FendleEditorSubject,
} from '@fendles/app/parts/fendles/editor/FendleEditor'
import { useFendleCounts, useFendleTree, usePinned } from '@fendles/app/parts/fendles/fendleReads'
import { type FendleSort, fendleSorts } from '@fendles/app/parts/fendles/fendleSorts'
import { OrderSheet } from '@fendles/app/parts/lists/OrderSheet'
import { UnfiledDoor } from '@fendles/app/parts/notes/list/UnfiledDoor'
import { SharedWithMeList } from '@fendles/app/parts/sharing/SharedWithMeList'
import { useSharedWithMe } from '@fendles/app/parts/sharing/useSharedWithMe'
import { useWaitingInvitations } from '@fendles/app/parts/sharing/useWaitingInvitations'
import { WaitingInvitations } from '@fendles/app/parts/sharing/WaitingInvitations'
import { fendlesInUseRead } from '@fendles/client/reads/fendles/fendleCounts'
import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { layout } from '@fendles/design/tokens'
import { type Dispatch, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { BrowserLevels, type BrowserLevelsProps } from './BrowserLevels'
import { BrowserLoading } from './BrowserLoading'
import type { BrowserColumns } from './browserColumns'
import { type BrowserLibrary, hasFendles } from './browserLevel'
import type { BrowserAction, BrowserState } from './browserState'

type Props = {
  state: BrowserState
  dispatch: Dispatch<BrowserAction>
  columns: BrowserColumns
  isSearching: boolean
}

const sorts = Object.keys(fendleSorts) as FendleSort[]

/** The fendle tree, with the sheets for sorting and editing it. */
export function FendlesFace({ state, dispatch, ...body }: Props) {
  const [isSortOpen, setSortOpen] = useState(false)
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  const [newFendleId, setNewFendleId] = useState<string | null>(null)
  const doors = {
    onOpenContents: openFendle,
    onEditFendle: (id: FendleId) => setEdited({ kind: 'fendle', id }),
    onCreateFendle: (within: FendleId | null) => setEdited({ kind: 'new', parentId: within }),
  }
  return (
    <>
      <BrowserBody
        {...body}
        state={state}
        dispatch={dispatch}
        doors={doors}
        newFendleId={newFendleId}
        onNewFendleShown={() => setNewFendleId(null)}
        onOpenSort={() => setSortOpen(true)}
      />
      <OrderSheet
        visible={isSortOpen}
        orders={sorts}
        labels={fendleSorts}
        current={state.sort}
        onSelect={(sort) => dispatch({ type: 'sort', sort })}
        onClose={() => setSortOpen(false)}
        testID="browser-sort-sheet"
      />
      <FendleEditor subject={edited} onClose={() => setEdited(null)} onCreated={setNewFendleId} />
    </>
  )
}

type BrowserBodyProps = Omit<BrowserLevelsProps, 'library'>

/** Shows one level of the fendle tree at a time. */
function BrowserBody(props: BrowserBodyProps) {
  const { library, isComplete, isFetched, isError, refetch } = useBrowserLibrary()
  const isFilled = hasFendles(library)
  const isReady = isComplete && (isFilled || isFetched)
  const isWaiting = useReadWait(!isReady && !isError)
  if (isWaiting)
    return (
      <PlaceholderOrTrouble>
        <BrowserLoading columns={props.columns} label="Loading your fendles" />
      </PlaceholderOrTrouble>
    )
  if (isReady && isFilled) return <BrowserLevels {...props} library={library} />
  if (isReady) return <NoFendles onCreate={() => props.doors.onCreateFendle(null)} />
  if (!isError) return null
  return <CouldNotRead glyph={FendlesIcon} object="your fendles" onRetry={refetch} />
}

function NoFendles({ onCreate }: { onCreate(): void }) {
  const { fendles, notes, isFetched, isError } = useSharedWithMe()
  const { invitations } = useWaitingInvitations()
  const { bottom } = useFrameInsets()
  if (!isFetched && !isError) return null
  return (
    <ScrollView contentContainerStyle={[styles.column, { paddingBottom: bottom }]}>
      <WaitingInvitations invitations={invitations} />
      <SharedWithMeList title="Shared with you" fendles={fendles} notes={notes} />
      <UnfiledDoor />
      <EmptyState
        glyph={FendlesIcon}
        headline={fendles.length > 0 ? 'No fendles of your own yet' : 'No fendles yet'}
        line="A fendle keeps notes that belong together: a trip, a project, the garden."
        action={{ label: 'New fendle', onPress: onCreate }}
      />
    </ScrollView>
  )
}

/** Empty fendles created within this time aren't folded away. */
const NEW_FOR_MS = 24 * 60 * 60 * 1000

function useBrowserLibrary() {
  const [since] = useState(() => new Date(Date.now() - NEW_FOR_MS).toISOString())
  const { data: tree, ...fendles } = useFendleTree()
  const { data: counts, ...counted } = useFendleCounts()
  const { data: inUse, ...used } = useRead(fendlesInUseRead(since), idsOf)
  const pinned = usePinned()
  const library: BrowserLibrary = { tree, counts, inUse }
  return {
    library,
    // If shown earlier, the rows would move when empty fendles are folded or pins appear above.
    isComplete: [counted, used, pinned].every(({ isFetched, isError }) => isFetched || isError),
    isFetched: fendles.isFetched,
    isError: fendles.isError,
    refetch: fendles.refetch,
  }
}

const idsOf = (rows: { id: string }[]): ReadonlySet<string> => new Set(rows.map(({ id }) => id))

const styles = StyleSheet.create({
  column: { paddingHorizontal: layout.gutter, gap: layout.sectionGap },
})
