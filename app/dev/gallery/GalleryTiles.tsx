import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { layout } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { usePathname } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { openPage } from '../../base/frame/navigation/openPage'
import { galleryPages } from './galleryPages'

/** At normal text size. */
const TILE_MIN_WIDTH = 120

export function GalleryTiles() {
  const pathname = usePathname()
  const textScale = Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER)
  return (
    <View testID="gallery-pages" style={styles.tiles}>
      {galleryPages.map(({ id, title }) => (
        <View key={id} style={[styles.tile, { flexBasis: TILE_MIN_WIDTH * textScale }]}>
          <Card label={title} onPress={() => openPage({ pathname, params: { page: id } })}>
            <AppText type="blockTitle">{title}</AppText>
          </Card>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: layout.gridGap },
  tile: { flexGrow: 1 },
})
