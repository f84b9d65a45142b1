import {
  BottomSheetFooter,
  BottomSheetFooterContainer,
  type BottomSheetFooterProps,
} from '@gorhom/bottom-sheet'
import { createContext, useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import { Toast } from '../messages/Toast'
import { layout } from '../tokens'
import { useSheetEnd } from './useSheetEnd'

export type Notice = { text: string; action?: { label: string; onPress(): void } }

const NoticeContext = createContext<Notice | null>(null)

export function SheetNotice({ notice }: { notice: Notice }) {
  return (
    <NoticeContext value={notice}>
      <BottomSheetFooterContainer footerComponent={NoticeFooter} />
    </NoticeContext>
  )
}

function NoticeFooter({ animatedFooterPosition }: BottomSheetFooterProps) {
  const notice = useContext(NoticeContext)
  const bottomInset = useSheetEnd()
  return (
    <BottomSheetFooter animatedFooterPosition={animatedFooterPosition} bottomInset={bottomInset}>
      <View style={styles.margin}>{notice && <Toast {...notice} />}</View>
    </BottomSheetFooter>
  )
}

const styles = StyleSheet.create({ margin: { marginHorizontal: layout.gutter } })
