import { Row, SheetShell } from '@fendles/design'
import { SheetScrim } from '@fendles/design/sheets/SheetScrim'
import {
  SHEET_MAX_WIDTH,
  SHEET_SAFE_BOTTOM,
  SHEET_TOP_RADIUS,
} from '@fendles/design/sheets/sheetChrome'
import type { DesignTheme } from '@fendles/design/theme/designTheme'
import { layout } from '@fendles/design/tokens'
import { Modal, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

const ROWS = [
  ['Events', 'On'],
  ['Tasks', 'On'],
  ['Saved that day', 'Off'],
] as const

type Props = {
  theme: DesignTheme
  visible: boolean
  onClose(): void
  report(words: string): void
}

/** A sheet's frame and scrim without the sheet container around them. */
export function SampleSheet({ theme, visible, onClose, report }: Props) {
  const insets = useSafeAreaInsets()
  const bottomInset = insets.bottom + 16
  return (
    <Modal visible={visible} transparent onRequestClose={onClose}>
      <View style={styles.layer}>
        <SheetScrim onPress={onClose} accessibilityLabel="Close the sheet" />
        <View style={[styles.surface, { backgroundColor: theme.color.float }]}>
          <SheetShell
            title="Show"
            contentHeight={ROWS.length * layout.rowMin}
            onClose={onClose}
            style={{ marginBottom: bottomInset - SHEET_SAFE_BOTTOM }}
          >
            {ROWS.map(([title, trailing], index) => (
              <Row
                key={title}
                theme={theme}
                title={title}
                trailing={trailing}
                last={index === ROWS.length - 1}
                onPress={() => report(`sheet row: ${title}`)}
              />
            ))}
          </SheetShell>
        </View>
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({
  layer: { flex: 1, justifyContent: 'flex-end' },
  surface: {
    width: '100%',
    maxWidth: SHEET_MAX_WIDTH,
    alignSelf: 'center',
    borderTopLeftRadius: SHEET_TOP_RADIUS,
    borderTopRightRadius: SHEET_TOP_RADIUS,
    overflow: 'hidden',
  },
})
