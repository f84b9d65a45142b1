import { BottomSheetScrollView } from '@gorhom/bottom-sheet'
import { type ReactNode, useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from '../tokens'
import { type SheetButton, SheetButtons } from './SheetButtons'
import { SheetHeader, type SheetLook } from './SheetHeader'
import { KeepSheetHeight, useSheetTitleId } from './sheetContexts'

/** Without a title, `label` tells screen readers what the sheet is. */
type Name = { title: string; label?: undefined } | { title?: undefined; label: string }

type Props = Name & {
  look?: SheetLook
  headerAction?: { label: string; onPress(): void }
  onClose?(): void
  /** Stays in sight above the body: a search field. */
  pinned?: ReactNode
  children?: ReactNode
  /** From top to bottom; their labels differ. */
  buttons?: SheetButton[]
  testID?: string
}

/**
 * The frame inside an `AppSheet`. It is as high as what it holds; where that has no room, the body scrolls
 * between its header and its buttons.
 */
export function SheetShell({ title, label, look = 'plain', testID, ...parts }: Props) {
  const { headerAction, onClose, pinned, children, buttons = [] } = parts
  const titleId = useSheetTitleId()
  const keepSheetHeight = useContext(KeepSheetHeight)
  const name = title === undefined && { id: titleId, 'aria-label': label }
  return (
    <View testID={testID} {...name} style={styles.shell}>
      {title !== undefined && (
        <SheetHeader
          look={look}
          title={title}
          titleId={titleId}
          action={headerAction}
          onClose={onClose}
          testID={testID}
        />
      )}
      {pinned}
      <BottomSheetScrollView
        style={styles.body}
        contentContainerStyle={styles.content}
        onContentSizeChange={keepSheetHeight}
        alwaysBounceVertical={false}
        keyboardShouldPersistTaps="handled"
      >
        {children}
      </BottomSheetScrollView>
      {buttons.length > 0 && <SheetButtons look={look} buttons={buttons} />}
    </View>
  )
}

const styles = StyleSheet.create({
  shell: { flexShrink: 1 },
  body: { flexShrink: 1 },
  content: { paddingBottom: space.s4 },
})
