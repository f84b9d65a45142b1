import {
  BottomSheetFooter,
  BottomSheetFooterContainer,
  type BottomSheetFooterProps,
} from '@gorhom/bottom-sheet'
import { createContext, useContext } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useV2Theme } from '../theme/useV2Theme'
import { layout, radius, space } from '../tokens'
import { V2Text } from '../type/V2Text'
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
  return (
    <BottomSheetFooter
      animatedFooterPosition={animatedFooterPosition}
      bottomInset={SHEET_SAFE_BOTTOM}
    >
      <NoticeBand />
    </BottomSheetFooter>
  )
}

function NoticeBand() {
  const notice = useContext(Shown)
  const { color } = useV2Theme()
  if (notice === null) return null
  const { text, action } = notice
  return (
    <View role="alert" style={[styles.band, { backgroundColor: color.ink }]}>
      <View style={styles.text}>
        <V2Text style="callout" color={color.float}>
          {text}
        </V2Text>
      </View>
      {action && (
        <Pressable role="button" onPress={action.onPress} hitSlop={space.s3}>
          <V2Text style="subhead" color={color.float} extra={styles.action}>
            {action.label}
          </V2Text>
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s4,
    marginHorizontal: layout.gutter,
    paddingHorizontal: space.s4,
    paddingVertical: space.s3,
    borderRadius: radius.md,
  },
  text: { flex: 1 },
  action: { textDecorationLine: 'underline' },
})
