import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useV2Theme } from '../theme/useV2Theme'
import { FENDLE_SHEET_BOTTOM_PAD, fendleSheetLayout } from './fendleSheetGeometry'
import { SheetEyebrowHeader } from './SheetEyebrowHeader'
import { SheetFooterButton } from './SheetFooterButton'
import { SheetScrollRegion } from './SheetScrollRegion'
import { SheetSurface } from './SheetSurface'
import { SHEET_SAFE_BOTTOM } from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Props = {
  title: string
  /** The exact height of the body. */
  contentHeight: number
  children: ReactNode
  headerAction?: { label: string; onPress(): void }
  footer?: { label: string; enabled: boolean; onPress(): void } | null
  testID?: string
}

/** The frame of the sheets in which a fendle or one value is edited. */
export function FendleSheetShell(props: Props) {
  const { title, contentHeight, children, headerAction, footer, testID } = props
  const paint = sheetPaint(useV2Theme())
  const layout = fendleSheetLayout(contentHeight, !!footer)
  return (
    <SheetSurface height={layout.height} testID={testID}>
      <SheetEyebrowHeader
        title={title}
        action={headerAction}
        actionTestID={testID && `${testID}-header-action`}
      />
      <SheetScrollRegion
        scrolls={layout.scrolls}
        style={styles.body}
        contentStyle={!footer && styles.endSpace}
      >
        {children}
      </SheetScrollRegion>
      {footer ? (
        <SheetFooterButton
          label={footer.label}
          onPress={footer.onPress}
          disabled={!footer.enabled}
          paint={{ fill: paint.ink, label: paint.onInk }}
          testID={testID && `${testID}-footer`}
        />
      ) : (
        <View style={styles.safeBottom} />
      )}
    </SheetSurface>
  )
}

const styles = StyleSheet.create({
  body: { flex: 1 },
  endSpace: { paddingBottom: FENDLE_SHEET_BOTTOM_PAD },
  safeBottom: { height: SHEET_SAFE_BOTTOM },
})
