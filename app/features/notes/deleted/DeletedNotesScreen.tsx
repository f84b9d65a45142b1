import { api } from '@fendles/app/base/api/api'
import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { useClient, useStatus } from '@fendles/app/base/library/useClient'
import { SelectionVerbBar } from '@fendles/app/parts/lists/selection/SelectionVerbBar'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { RECENTLY_DELETED_DAYS, type RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { AppText, Button, EmptyState } from '@fendles/design'
import { DeleteIcon } from '@fendles/design/glyphs/icons'
import { ListSelection } from '@fendles/design/selection/ListSelection'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { StyleSheet, View } from 'react-native'
import { DeletedNoteRow } from './DeletedNoteRow'
import { readRecentlyDeleted } from './readRecentlyDeleted'
import { stillDeletedWording, sumOf } from './restoreDeletedNotes'
import { RESTORE_TASKS, useRestoring } from './useRestoring'
import { withRestored } from './withRestored'

export function DeletedNotesScreen() {
  const { userId } = useClient()
  const isSending = useIsSending()
  const { data: deleted = [], isSuccess, isError, refetch } = useDeletedNotes(isSending)
  const { restored, deletedTasks, underWay, done, areTasksUnderWay, restore, restoreTasks } =
    useRestoring()
  const notes = withRestored(deleted, restored)
  const isRestored = (note: RecentlyDeletedNote) => restored.get(note.id) === note
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const isBusy = underWay.length > 0

  const verbBar = (selection: Selection, picked: RecentlyDeletedNote[]) => (
    <SelectionVerbBar
      selection={selection}
      verbs={[
        {
          label: 'Restore notes',
          onPress: () => restore(picked).then(selection.release),
        },
      ]}
      progress={isBusy ? { done, total: underWay.length } : null}
    />
  )
  return (
    <ListSelection
      rows={notes.filter((note) => !isRestored(note))}
      owner={userId}
      actions={verbBar}
    >
      <SettingsPage
        title="Recently deleted"
        controls={<ListSelectionMenu />}
        testID="deleted-notes"
      >
        <FrameList<RecentlyDeletedNote>
          data={notes}
          extraData={[restored, deletedTasks, underWay]}
          keyExtractor={({ id }) => id}
          head={
            notes.length > 0 ? (
              <About
                isSending={isSending}
                taskCount={sumOf(deletedTasks)}
                areTasksUnderWay={areTasksUnderWay}
                onRestoreTasks={() => void restoreTasks()}
              />
            ) : undefined
          }
          renderRow={(note) => (
            <DeletedNoteRow
              note={note}
              now={now}
              zone={zone}
              isRestored={isRestored(note)}
              deletedTasks={deletedTasks.get(note.id) ?? 0}
              isRestoring={underWay.includes(note.id)}
              onRestore={isBusy ? undefined : () => restore([note])}
            />
          )}
          foot={
            notes.length > 0 ? undefined : (
              <StandIn
                isSending={isSending}
                isRead={isSuccess}
                isError={isError}
                onRetry={() => void refetch()}
              />
            )
          }
        />
      </SettingsPage>
    </ListSelection>
  )
}

/** While changes are being sent, the server's list may lack notes that were just deleted. */
function useIsSending(): boolean {
  const { changes, bulk } = useStatus().unsent
  return changes + bulk > 0
}

function useDeletedNotes(isSending: boolean) {
  const client = useClient()
  return useQuery({
    // Read the list again once the server has received the latest deletions.
    queryKey: ['recently-deleted', client.userId, isSending],
    queryFn: () =>
      readRecentlyDeleted(async (notesBefore) => {
        const page = await api.getRecentlyDeleted(notesBefore)
        requireSameAccount(client)
        return page
      }),
    placeholderData: keepPreviousData,
    staleTime: 0,
    gcTime: 0,
  })
}

type DeletionState = {
  isSending: boolean
  /** How many tasks of the restored notes are still deleted. */
  taskCount: number
  areTasksUnderWay: boolean
}

function About({ onRestoreTasks, ...state }: DeletionState & { onRestoreTasks(): void }) {
  const { secondary } = useTheme().color
  const canRestoreTasks = state.taskCount > 0 && !state.areTasksUnderWay
  return (
    <View style={styles.about}>
      <AppText type="footnote" color={secondary} style={styles.aboutText}>
        {aboutWording(state)}
      </AppText>
      {canRestoreTasks && <Button kind="tertiary" label={RESTORE_TASKS} onPress={onRestoreTasks} />}
    </View>
  )
}

function aboutWording({ isSending, taskCount, areTasksUnderWay }: DeletionState): string {
  if (areTasksUnderWay) return 'Restoring tasks…'
  if (taskCount > 0) return stillDeletedWording(taskCount)
  return isSending ? STILL_SENDING : `Deleted notes are kept for ${RECENTLY_DELETED_DAYS} days.`
}

type StandInProps = { isSending: boolean; isRead: boolean; isError: boolean; onRetry(): void }

function StandIn({ isSending, isRead, isError, onRetry }: StandInProps) {
  const isWaiting = useReadWait(!isRead && !isError)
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
  if (isWaiting) return <PageSkeleton rows={6} />
  if (isRead && isSending) {
    return (
      <EmptyState glyph={DeleteIcon} headline="Still sending your changes" line={STILL_SENDING} />
    )
  }
  return isRead ? (
    <EmptyState
      glyph={DeleteIcon}
      headline="Nothing deleted"
      line={`Notes you delete stay here for ${RECENTLY_DELETED_DAYS} days.`}
    />
  ) : null
}

const STILL_SENDING = 'Notes you just deleted appear here once your changes are sent.'

const styles = StyleSheet.create({
  // Always leaves room for the button, so that the notes don't move while the person restores them.
  about: { minHeight: size.button, flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  aboutText: { flex: 1 },
})
