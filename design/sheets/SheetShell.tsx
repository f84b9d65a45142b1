import { BottomSheetScrollView } from '@gorhom/bottom-sheet'
import { type ReactNode, useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from '../tokens'
import { type SheetButton, SheetButtons } from './SheetButtons'
import { SheetHeader, type SheetStyle } from './SheetHeader'
import { KeepSheetHeight, useSheetTitleId } from './sheetContexts'

/** Without a visible `title`, `label` is the sheet's accessible name. */
type Name = { title: string; label?: undefined } | { title?: undefined; label: string }

type Props = Name & {
  variant?: SheetStyle
  headerAction?: { label: string; onPress(): void }
  onClose?(): void
  /** Always visible above the body, for instance a search field. */
  pinned?: ReactNode
  children?: ReactNode
  /** From top to bottom. Their labels must be unique. */
  buttons?: SheetButton[]
  testID?: string
}

/** The frame inside an `AppSheet`, with a header, a body and buttons. If there isn't enough room, the body scrolls. */
export function SheetShell({ title, label, variant = 'plain', testID, ...parts }: Props) {
  const { headerAction, onClose, pinned, children, buttons = [] } = parts
  const titleId = useSheetTitleId()
  const keepSheetHeight = useContext(KeepSheetHeight)
  const name = title === undefined && { id: titleId, 'aria-label': label }
  return (
    <View testID={testID} {...name} style={styles.shell}>
      {title !== undefined && (
        <SheetHeader
          variant={variant}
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
      {buttons.length > 0 && <SheetButtons sheetVariant={variant} buttons={buttons} />}
    </View>
  )
}

const styles = StyleSheet.create({
  shell: { flexShrink: 1 },
  body: { flexShrink: 1 },
  content: { paddingBottom: space.s4 },
})
