import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useStatus } from '@fendles/app/base/library/useClient'
import { useMe } from '@fendles/app/base/person/personRecord'
import { SHARING_WORDING } from '@fendles/core/wire/sharingStatus'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { type ReactNode, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { type BrowserColumns, browserColumns } from './browserColumns'

type Props = { children(columns: BrowserColumns): ReactNode }

/** Chooses the layout for the screen's size and the text size. */
export function BrowserRoom({ children }: Props) {
  const { top } = useFrameInsets()
  const { height } = useWindowDimensions()
  const fontScale = useFontScale()
  const [width, setWidth] = useState(0)
  return (
    <View
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.room, { paddingTop: top }]}
    >
      <OfflineLine />
      <SharingNotice />
      {width > 0 && children(browserColumns({ width, height, fontScale }))}
    </View>
  )
}

function OfflineLine() {
  const { secondary } = useTheme().color
  if (useStatus().network !== 'offline') return null
  return (
    <AppText type="footnote" color={secondary} style={styles.notice}>
      Offline — showing what is on this device
    </AppText>
  )
}

/** Says that shared content is hidden because this version of the app is too old for it. */
function SharingNotice() {
  const { secondary } = useTheme().color
  const { data: person } = useMe()
  if (person?.sharing?.state !== 'update_required') return null
  return (
    <AppText type="footnote" color={secondary} role="status" style={styles.notice}>
      {SHARING_WORDING.updateToSeeSharedNotes}
    </AppText>
  )
}

const styles = StyleSheet.create({
  room: { ...screenColumn, flex: 1 },
  notice: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
})
