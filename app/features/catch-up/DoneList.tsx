import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { DoneRow } from './doneRows'

type Props = {
  title: string
  rows: readonly DoneRow[]
  onUndo(row: DoneRow): Promise<void>
  testID: string
}

export function DoneList({ title, rows, onUndo, testID }: Props) {
  if (rows.length === 0) return null
  return (
    <View testID={testID} style={styles.section}>
      <AppText type="headline" role="heading" aria-level={2}>
        {title}
      </AppText>
      <Card padding={0}>
        {rows.map((row) => (
          <MessageLine
            key={row.key}
            kind="receipt"
            text={row.text}
            secondLine={row.note}
            inertTrailing={STATES[row.state]}
            action={
              row.state === 'done' && row.undoable.length > 0
                ? {
                    label: ACTION.undo,
                    spokenLabel: `${ACTION.undo}: ${row.text}`,
                    onPress: () => onUndo(row),
                  }
                : null
            }
            separator={row !== rows.at(-1)}
          />
        ))}
      </Card>
    </View>
  )
}

const STATES = { sending: 'Working…', done: undefined, undone: 'Undone' }

const styles = StyleSheet.create({ section: { gap: space.s2 } })
