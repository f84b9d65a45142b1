import { ACTION } from '@fendles/core/wording/action'
import { AppText, EmptyState } from '@fendles/design'
import { SparklesIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { LIST_WINDOW_PROPS } from '@fendles/design/lists/listWindow'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { SheetHeader } from '@fendles/design/sheets/SheetHeader'
import { KeepSheetHeight, useSheetTitleId } from '@fendles/design/sheets/sheetContexts'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { BottomSheetFlatList } from '@gorhom/bottom-sheet'
import { useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ChangeDay, ChangeEvent } from './changeDays'

type Props = NoChangesProps & {
  days: readonly ChangeDay[]
  readMore(): void
  undo(event: ChangeEvent): void | Promise<void>
  /** Why a change couldn't be undone completely, by the change's id. */
  reasons: ReadonlyMap<string, string>
  onClose(): void
}

export function ChangeList({ days, readMore, undo, reasons, onClose, ...state }: Props) {
  const titleId = useSheetTitleId()
  const keepSheetHeight = useContext(KeepSheetHeight)
  const rows = days.flatMap(({ label, events }) => [label, ...events])
  return (
    <View style={styles.sheet} testID="what-changed">
      <SheetHeader variant="plain" title="What changed" titleId={titleId} onClose={onClose} />
      <BottomSheetFlatList<string | ChangeEvent>
        {...LIST_WINDOW_PROPS}
        data={rows}
        extraData={reasons}
        keyExtractor={(row) => (typeof row === 'string' ? row : row.id)}
        renderItem={({ item: row }) =>
          typeof row === 'string' ? (
            <SectionLabel label={row} />
          ) : (
            <ChangeRow event={row} reason={reasons.get(row.id)} onUndo={() => undo(row)} />
          )
        }
        onEndReached={readMore}
        onContentSizeChange={keepSheetHeight}
        style={styles.list}
        contentContainerStyle={styles.content}
        ListEmptyComponent={<NoChanges {...state} />}
      />
    </View>
  )
}

type ChangeRowProps = {
  event: ChangeEvent
  /** Why the change couldn't be undone completely. */
  reason: string | undefined
  onUndo(): void | Promise<void>
}

function ChangeRow({ event, reason, onUndo }: ChangeRowProps) {
  const { id, title, evidence, state } = event
  const canUndo = state === 'done' && reason === undefined
  return (
    <MessageLine
      kind="receipt"
      text={title}
      // Enough lines for the end of the text, which says where the note was moved.
      maxLines={6}
      secondLine={reason ?? evidence}
      action={canUndo ? { label: ACTION.undo, onPress: onUndo } : null}
      inertTrailing={state === 'undone' ? 'Undone' : undefined}
      announce={reason !== undefined}
      separator
      testID={`change-${id}`}
    />
  )
}

type NoChangesProps = { isRead: boolean; isError: boolean; refetch(): void }

function NoChanges({ isRead, isError, refetch }: NoChangesProps) {
  const { tertiary } = useTheme().color
  const breath = useSkeletonBreath()
  if (isError) {
    return (
      <EmptyState
        glyph={SparklesIcon}
        headline="Couldn’t read what changed"
        line="This list needs a connection."
        action={{ label: ACTION.tryAgain, onPress: refetch }}
      />
    )
  }
  if (!isRead) return <SkeletonRows breath={breath} rows={4} />
  return (
    <AppText type="footnote" color={tertiary} style={styles.nothing}>
      Nothing in the last 30 days
    </AppText>
  )
}

const styles = StyleSheet.create({
  sheet: { flexShrink: 1 },
  list: { flexShrink: 1 },
  content: { paddingBottom: space.s6 },
  nothing: { textAlign: 'center', paddingVertical: space.s4, paddingHorizontal: grid.margin },
})
