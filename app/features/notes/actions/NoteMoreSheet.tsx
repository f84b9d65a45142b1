import {
  READING_TEXT_SIZES,
  type ReadingTextSize,
  readingTextSizeAt,
} from '@fendles/app/parts/editor/readingTextSize'
import { AppText, Row, SheetShell } from '@fendles/design'
import { announce } from '@fendles/design/messages/announce'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = SizeProps & {
  visible: boolean
  onClose(): void
  /** Each action needs its own combination of `label` and `fact`, which is the key of its row. */
  actions: readonly NoteAction[]
}

export type NoteAction = {
  label: string
  /** A short line below the label. */
  fact?: string
  isDestructive?: boolean
  onPress(): void
}

type SizeProps = { textSize: ReadingTextSize; onTextSize(next: ReadingTextSize): void }

export function NoteMoreSheet({ visible, onClose, actions, ...sizes }: Props) {
  const { danger } = useTheme().color
  const run = (action: NoteAction) => {
    onClose()
    afterSheetDismissed(action.onPress)
  }
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <SheetShell label="Note" testID="note-more">
        <TextSizeRow {...sizes} />
        {actions.map((action, index) => (
          <Row
            key={`${action.label} ${action.fact}`}
            title={action.label}
            fact={action.fact}
            titleColor={action.isDestructive ? danger : undefined}
            onPress={() => run(action)}
            last={index === actions.length - 1}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}

function TextSizeRow({ textSize, onTextSize }: SizeProps) {
  const { ink, stone } = useTheme().color
  const reached = READING_TEXT_SIZES.indexOf(textSize)
  return (
    <View style={styles.row}>
      <Step
        label="Smaller text"
        fontSize={13}
        to={readingTextSizeAt(textSize, -1)}
        onTextSize={onTextSize}
      />
      <View aria-hidden style={styles.pips}>
        {READING_TEXT_SIZES.map((step, index) => (
          <View
            key={step}
            style={[styles.pip, { backgroundColor: index <= reached ? ink : stone }]}
          />
        ))}
      </View>
      <Step
        label="Larger text"
        fontSize={20}
        to={readingTextSizeAt(textSize, 1)}
        onTextSize={onTextSize}
      />
    </View>
  )
}

type StepProps = {
  label: string
  fontSize: number
  /** Null at the largest or smallest size. */
  to: ReadingTextSize | null
  onTextSize(next: ReadingTextSize): void
}

function Step({ label, fontSize, to, onTextSize }: StepProps) {
  const { ink, tertiary } = useTheme().color
  function change(): void {
    if (to === null) return
    onTextSize(to)
    announce(`Text size: ${to}`)
  }
  return (
    <PlainPressable target="glyph" aria-label={label} disabled={to === null} onPress={change}>
      <AppText type="body" color={to ? ink : tertiary} style={{ fontSize }}>
        A
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: layout.gutter,
  },
  pips: { flexDirection: 'row', gap: space.s2 },
  pip: { width: 6, height: 6, borderRadius: 3 },
})
