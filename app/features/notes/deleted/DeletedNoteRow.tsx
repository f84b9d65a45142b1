import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { resolveDisplayTitle } from '@fendles/core/note-titles/displayTitle'
import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'
import { count } from '@fendles/core/wording/count'
import { AppText, Button } from '@fendles/design'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useListSelecting } from '@fendles/design/selection/listSelectionContext'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  note: RecentlyDeletedNote
  now: Date
  zone: string
  isRestored: boolean
  isRestoring: boolean
  /** How many of its tasks are still deleted after it was restored. */
  deletedTasks: number
  /** Undefined while any notes are being restored. */
  onRestore?(): void
}

export function DeletedNoteRow({ note, now, zone, onRestore, ...state }: Props) {
  const { secondary, tertiary, hairline } = useTheme().color
  const { isRestored, isRestoring, deletedTasks } = state
  const { id, deletedAt, fendleNames, subNotes } = note
  const isSelecting = useListSelecting()
  const { text: name, secondary: more } = resolveDisplayTitle({
    ...note,
    content: note.excerpt,
  })
  const facts = [
    `Deleted ${dayMonthToken(deletedAt, now, zone)}`,
    ...(subNotes > 0 ? [count(subNotes, 'sub-note')] : []),
    ...fendleNames,
  ]
  const restoredFacts = [
    'Restored',
    ...(deletedTasks > 0 ? [`${count(deletedTasks, 'task')} still deleted`] : []),
  ]
  const action = isRestored ? 'Open' : 'Restore'
  // While the note is being restored, the pressed button stays and does nothing, because it would lose the focus.
  const hasButton = isRestored || (!isSelecting && (isRestoring || onRestore !== undefined))
  const about = isRestoring ? 'Restoring…' : (isRestored ? restoredFacts : facts).join(' · ')
  return (
    <SelectableRow id={id} label={name} cardPadding={layout.cardPadding}>
      <View style={styles.row} testID={`deleted-note-${id}`}>
        <View style={styles.text}>
          <AppText type="subhead" numberOfLines={1}>
            {name}
          </AppText>
          {more && (
            <AppText type="footnote" color={secondary} numberOfLines={2}>
              {more}
            </AppText>
          )}
          <AppText type="footnote" color={tertiary}>
            {about}
          </AppText>
        </View>
        {hasButton && (
          <Button
            kind="tertiary"
            label={action}
            spokenLabel={`${action}, ${name}`}
            onPress={() => (isRestored ? openNote(id) : onRestore?.())}
          />
        )}
        <RowSeparator color={hairline} left={0} right={0} />
      </View>
    </SelectableRow>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingVertical: space.s3,
  },
  text: { flex: 1, gap: 2 },
})
