import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { isHeading } from '@fendles/app/parts/lists/arrangeRows'
import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { unfiledTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { count } from '@fendles/core/wording/count'
import { AppText, Button, EmptyState } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { filingLine } from './filingRun'
import { useFilingRun } from './useFilingRun'

export function UnfiledScreen() {
  const notes = useNoteList({ kind: 'unfiled' }, unfiledTable)
  const filing = useFilingRun()
  const { run } = filing
  const { items, view } = notes.list
  const noteIds = items.flatMap((item) => (isHeading(item) ? [] : item.id))
  const inboxCount = run.phase === 'done' ? run.toInbox : 0
  return (
    <NoteListPage
      title="Unfiled"
      back="/"
      notes={notes}
      metaOf={(note, context) =>
        run.leftBehind.get(note.id) ?? noteMeta(note, view.sort.by, context)
      }
      head={<FileNotesButton {...filing} noteIds={noteIds} />}
      nothing={
        inboxCount > 0 ? (
          <EmptyState
            glyph={NotesKindIcon}
            headline={`${count(inboxCount, 'note')} went to Inbox`}
            line="They are off this pile, but nothing else fit them. Inbox is on your Fendles screen."
          />
        ) : (
          <EmptyState
            glyph={NotesKindIcon}
            headline="Everything is filed"
            line="Notes that are on no fendle show here."
          />
        )
      }
      testID="unfiled-notes"
    />
  )
}

type FileNotesProps = ReturnType<typeof useFilingRun> & { noteIds: readonly NoteId[] }

function FileNotesButton({ run, file, dismiss, noteIds }: FileNotesProps) {
  const { secondary } = useTheme().color
  const isAiOff = useAiConsent() === 'off'
  const hasNotes = noteIds.length > 0
  // If the person has filed the rest by hand, it no longer matters why the run ended early.
  const line = !hasNotes && run.stoppedBy !== null ? null : filingLine(run)
  if (isAiOff && run.phase === 'idle')
    return hasNotes ? (
      <View style={styles.toTheEdges}>
        <MessageLine
          kind="failure"
          text={aiOff.needs('Filing notes')}
          action={{ label: ACTION.openSettings, onPress: openAiSettings }}
        />
      </View>
    ) : null
  if (!hasNotes && line === null) return null
  return (
    <View style={styles.column}>
      {hasNotes && !isAiOff && run.phase !== 'running' && (
        <Button
          kind="secondary"
          label="File these"
          onPress={() => file(noteIds)}
          testID="file-these"
        />
      )}
      {line !== null && (
        <AppText type="footnote" color={secondary} aria-live="polite" testID="filing-line">
          {line}
        </AppText>
      )}
      {run.phase === 'done' && <TextButton label="Dismiss" inset={false} onPress={dismiss} />}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { alignItems: 'flex-start', gap: space.s2, paddingBottom: space.s3 },
  toTheEdges: { marginHorizontal: -layout.gutter },
})
