import { compareTexts } from '@fendles/core/values/compareTexts'
import { RECENTLY_DELETED_DAYS, type RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { AppText, EmptyState } from '@fendles/design'
import { DeleteIcon } from '@fendles/design/glyphs/icons'
import { ListSelection } from '@fendles/design/selection/ListSelection'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { StyleSheet, View } from 'react-native'
import { api } from '../../../base/api/api'
import { useActiveTimezone } from '../../../base/dates/useActiveTimezone'
import { useToday } from '../../../base/dates/useToday'
import { FrameList } from '../../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../../base/frame/ScreenFrame'
import { requireSameAccount } from '../../../base/library/phoneClient'
import { useClient, useStatus } from '../../../base/library/useClient'
import { SelectionVerbBar } from '../../../parts/lists/selection/SelectionVerbBar'
import { DeletedNoteRow } from './DeletedNoteRow'
import { readRecentlyDeleted } from './readRecentlyDeleted'
import { useRestoring } from './useRestoring'

/** The notes that the server still keeps after they were deleted. */
export function DeletedNotesScreen() {
  const { userId } = useClient()
  const { data: deleted = [], isSuccess, isError, refetch } = useDeletedNotes()
  const { restored, message, underWay, restore } = useRestoring()
  const notes = withRestored(deleted, restored)
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const isBusy = underWay > 0

  const verbBar = (selection: Selection, picked: RecentlyDeletedNote[]) => (
    <SelectionVerbBar
      selection={selection}
      verbs={[
        {
          label: 'Restore notes',
          onPress: () => restore(picked).then(selection.release),
        },
      ]}
      progress={isBusy ? { done: 0, total: underWay } : null}
    />
  )
  return (
    <View style={styles.page}>
      <ListSelection
        rows={notes.filter(({ id }) => !restored.has(id))}
        owner={userId}
        actions={verbBar}
      >
        <ScreenFrame
          title="Recently deleted"
          eyebrow="SETTINGS ›"
          back="/settings"
          controls={<ListSelectionMenu />}
          testID="deleted-notes"
        >
          <FrameList<RecentlyDeletedNote>
            data={notes}
            extraData={[restored, isBusy]}
            keyExtractor={({ id }) => id}
            head={notes.length > 0 ? <About message={message} /> : undefined}
            renderRow={(note) => (
              <DeletedNoteRow
                note={note}
                now={now}
                zone={zone}
                isRestored={restored.has(note.id)}
                onRestore={isBusy ? undefined : () => void restore([note])}
              />
            )}
            foot={
              notes.length > 0 ? undefined : (
                <StandIn isRead={isSuccess} isError={isError} onRetry={() => void refetch()} />
              )
            }
          />
        </ScreenFrame>
      </ListSelection>
    </View>
  )
}

function useDeletedNotes() {
  const client = useClient()
  const { changes, bulk } = useStatus().unsent
  return useQuery({
    // Read once more when the server has heard of what was deleted a moment ago.
    queryKey: ['recently-deleted', client.userId, changes + bulk > 0],
    queryFn: () =>
      readRecentlyDeleted(async (notesBefore) => {
        const page = await api.getRecentlyDeleted(notesBefore)
        requireSameAccount(client)
        return page
      }),
    placeholderData: keepPreviousData,
    staleTime: 0,
    gcTime: 0,
    // Without a network the person should hear so, not wait.
    networkMode: 'always',
    retry: 1,
  })
}

/** What was restored stays in its place, and says so. */
function withRestored(
  deleted: readonly RecentlyDeletedNote[],
  restored: ReadonlyMap<string, RecentlyDeletedNote>,
): RecentlyDeletedNote[] {
  const others = deleted.filter(({ id }) => !restored.has(id))
  return [...others, ...restored.values()].sort((a, b) => compareTexts(b.deletedAt, a.deletedAt))
}

/** What came of the last restore is said where one looks next. */
function About({ message }: { message: string | null }) {
  const { secondary, ink } = useTheme().color
  return (
    <View style={styles.about}>
      <AppText type="footnote" color={secondary}>
        {`Deleted notes are kept for ${RECENTLY_DELETED_DAYS} days.`}
      </AppText>
      {message && (
        <AppText type="footnote" color={ink} role="status">
          {message}
        </AppText>
      )}
    </View>
  )
}

type StandInProps = { isRead: boolean; isError: boolean; onRetry(): void }

function StandIn({ isRead, isError, onRetry }: StandInProps) {
  const isWaiting = useReadWait(!isRead && !isError)
  const breath = useSkeletonBreath()
  if (isError) {
    return (
      <EmptyState
        glyph={DeleteIcon}
        headline={failure({ verb: 'load', object: 'deleted notes' })}
        line="This list needs a connection."
        action={{ label: ACTION.tryAgain, onPress: onRetry }}
      />
    )
  }
  if (isWaiting) return <SkeletonRows breath={breath} rows={6} />
  return isRead ? (
    <EmptyState
      glyph={DeleteIcon}
      headline="Nothing deleted"
      line={`Notes you delete stay here for ${RECENTLY_DELETED_DAYS} days.`}
    />
  ) : null
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  about: { gap: space.s1, paddingBottom: space.s3 },
})
