import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { TaskLine } from '@fendles/app/parts/tasks/TaskLine'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { SubNoteRow } from './noteTaskRows'

/** A note that was placed under another note. It can be ticked off like a task. */
export function SubNoteLine({ note, onTick }: { note: SubNoteRow; onTick(done: boolean): void }) {
  const { noteId, title, done, right } = note
  return (
    <View style={styles.line}>
      <TaskLine
        task={{ id: noteId, state: done ? 'done' : 'open' }}
        title={title}
        right={right}
        last={false}
        onToggle={onTick}
        onOpen={() => openNote(noteId)}
      />
    </View>
  )
}

const styles = StyleSheet.create({ line: { paddingHorizontal: layout.cardPadding } })
