import { AppText, HeaderControl } from '@fendles/design'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { Toast } from '@fendles/design/messages/Toast'
import type { ThemeMode } from '@fendles/design/palettes'
import { useAppearance } from '@fendles/design/theme/AppearanceProvider'
import { layout, space } from '@fendles/design/tokens'
import { type Href, useLocalSearchParams, usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { AppearanceSwitches, type GalleryGround, groundOf } from './AppearanceSwitches'
import { GalleryTiles } from './GalleryTiles'
import { galleryPages } from './galleryPages'

type Parameters = { page?: string; mode?: ThemeMode; mood?: GalleryGround }

/** Shows the gallery page named in the address, or a tile for each page. */
export function Gallery() {
  const { page, mode, mood } = useLocalSearchParams<Parameters>()
  const { choose } = useAppearance()
  const pathname = usePathname()
  const insets = useSafeAreaInsets()
  const [reportedText, report] = useState<string | null>(null)
  const open = galleryPages.find(({ id }) => id === page)

  // Changes the setting of the whole app, because menus and sheets are rendered outside this screen.
  useEffect(() => {
    if (mode) choose({ theme: mode })
    if (mood) choose({ ground: groundOf(mood) })
  }, [mode, mood, choose])

  return (
    <>
      <ScrollView contentContainerStyle={[styles.content, { paddingTop: insets.top + space.s4 }]}>
        <View style={styles.header}>
          <BackControl fallback={open ? pathname : '/settings'} />
          <AppText type="largeTitle" role="heading">
            {open?.title ?? 'Gallery'}
          </AppText>
        </View>
        <AppearanceSwitches />
        {open ? <open.Page report={report} /> : <GalleryTiles />}
      </ScrollView>
      <View testID="gallery-report" style={[styles.report, { bottom: insets.bottom + space.s4 }]}>
        {reportedText && <Toast text={reportedText} />}
      </View>
    </>
  )
}

function BackControl({ fallback }: { fallback: Href }) {
  return <HeaderControl glyph={CaretLeftIcon} label="Back" onPress={() => leaveScreen(fallback)} />
}

const column = { width: '100%', maxWidth: 600, alignSelf: 'center' } as const

const styles = StyleSheet.create({
  content: {
    ...column,
    paddingHorizontal: layout.gutter,
    paddingBottom: space.s10,
    gap: layout.sectionGap,
  },
  header: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  report: {
    ...column,
    position: 'absolute',
    paddingHorizontal: layout.gutter,
    pointerEvents: 'none',
  },
})
