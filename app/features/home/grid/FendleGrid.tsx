import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { FendleTile } from '@fendles/app/parts/fendles/FendleTile'
import { FendleTileRows } from '@fendles/app/parts/fendles/tiles/FendleTileRows'
import { count, numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { cardSurface, tintedSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { takenTileWording } from './arrangeTiles'
import type { HomeSort } from './homeSorts'
import { useArrangement } from './useArrangement'
import type { HomeFendle } from './useHomeFendles'

type Props = { fendles: readonly HomeFendle[]; sort: HomeSort }

export function FendleGrid({ fendles, sort }: Props) {
  const { rows, smaller, replacedTiles } = useArrangement(fendles, sort, {
    areCounted: fendles.every(({ areCounted }) => areCounted),
  })
  const byId = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  return (
    <>
      <FendleTileRows
        rows={rows}
        renderTile={(id, look) => {
          const fendle = byId.get(id)
          if (!fendle) return null
          const { newNotes } = fendle
          const pigment = pigmentOfStoredColour(fendle.color)
          return <FendleTile fendle={fendle} pigment={pigment} newNotes={newNotes} {...look} />
        }}
      />
      {smaller.length > 0 && (
        <SmallerFendles
          fendles={smaller.flatMap((id) => byId.get(id) ?? [])}
          news={replacedTiles.map((tile) => takenTileWording(tile, byId))}
        />
      )}
    </>
  )
}

type SmallerFendlesProps = {
  fendles: readonly HomeFendle[]
  /** Messages about fendles that have just lost their tile to another fendle. */
  news: readonly string[]
}

/** The fendles that have no tile. */
function SmallerFendles({ fendles, news }: SmallerFendlesProps) {
  const { secondary, tertiary } = useTheme().color
  return (
    <View testID="smaller-fendles" style={styles.section}>
      <AppText color={tertiary} style={styles.label}>
        {count(fendles.length, 'smaller fendle')}
      </AppText>
      {news.map((words) => (
        <AppText key={words} type="footnote" color={secondary}>
          {words}
        </AppText>
      ))}
      <View style={styles.chips}>
        {fendles.map((fendle) => (
          <SmallerFendle key={fendle.id} fendle={fendle} />
        ))}
      </View>
    </View>
  )
}

function SmallerFendle({ fendle }: { fendle: HomeFendle }) {
  const { id, name, icon, color, itemCount } = fendle
  const theme = useTheme()
  const pigment = pigmentOfStoredColour(color)
  return (
    <SurfacePressable
      role="link"
      aria-label={`${name}, ${count(itemCount, 'note')}`}
      onPress={() => openFendle(id)}
      frame={styles.frame}
      surface={(isPressed) => [
        styles.chip,
        pigment ? tintedSurface(theme, pigment) : cardSurface(theme, { isPressed }),
      ]}
    >
      <AppText type="footnote" numberOfLines={1} style={styles.name}>
        {icon ? `${icon} ${name}` : name}
      </AppText>
      {itemCount > 0 && (
        <AppText type="footnote" color={theme.color.secondary} tabular style={styles.count}>
          {numberWording(itemCount)}
        </AppText>
      )}
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  section: { gap: space.s2 },
  label: textStyles.capitalEyebrow,
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
  frame: { maxWidth: '100%' },
  chip: {
    flexDirection: 'row',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: radius.pill,
  },
  name: { flexShrink: 1 },
  count: { flexShrink: 0 },
})
