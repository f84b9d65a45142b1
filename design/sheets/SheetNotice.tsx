import {
  BottomSheetFooter,
  BottomSheetFooterContainer,
  type BottomSheetFooterProps,
} from '@gorhom/bottom-sheet'
import { createContext, useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import { Toast } from '../messages/Toast'
import { useV2Theme } from '../theme/useV2Theme'
import { layout } from '../tokens'
import { SHEET_SAFE_BOTTOM } from './sheetChrome'

export type Notice = { text: string; action?: { label: string; onPress(): void } }

const Shown = createContext<Notice | null>(null)

/** A message at the visible bottom edge of an open sheet. */
export function SheetNotice({ notice }: { notice: Notice }) {
  return (
    <Shown value={notice}>
      <BottomSheetFooterContainer footerComponent={NoticeFooter} />
    </Shown>
  )
}

function NoticeFooter({ animatedFooterPosition }: BottomSheetFooterProps) {
  const notice = useContext(Shown)
  const theme = useV2Theme()
  return (
    <BottomSheetFooter
      animatedFooterPosition={animatedFooterPosition}
      bottomInset={SHEET_SAFE_BOTTOM}
    >
      <View style={styles.margin}>{notice && <Toast theme={theme} {...notice} />}</View>
    </BottomSheetFooter>
  )
}

const styles = StyleSheet.create({ margin: { marginHorizontal: layout.gutter } })
