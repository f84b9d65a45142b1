import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { FendleTile } from '@fendles/app/parts/fendles/FendleTile'
import { type Fendle, useFendleCounts } from '@fendles/app/parts/fendles/fendleReads'
import { useOthersFendleCounts } from '@fendles/app/parts/fendles/othersFendles'
import { FendleTileRows } from '@fendles/app/parts/fendles/tiles/FendleTileRows'
import { packTiles } from '@fendles/app/parts/fendles/tiles/packTiles'
import { at } from '@fendles/core/values/at'
import { count, numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { focusRingSpace } from '@fendles/design/motion/focusRingSpace'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { FendleView } from './useFendleView'

type Props = { fendles: readonly Fendle[]; pigment: FendlePigment | null; view: FendleView }

/** The number of fendles shown at first, so that the notes below them stay within reach. */
const INITIAL_FENDLES = 8

export function SubFendles({ fendles, pigment, view }: Props) {
  const [showsAll, setShowsAll] = useState(false)
  const { data: counts, isFetched, isError } = useFendleCounts()
  const others = useOthersFendleCounts()
  const sorted = fendles
    .map((fendle) => ({
      ...fendle,
      itemCount: counts.get(fendle.id) ?? others.get(fendle.id) ?? null,
    }))
    .sort((a, b) => (b.itemCount ?? 0) - (a.itemCount ?? 0))
  const shown = showsAll ? sorted : sorted.slice(0, INITIAL_FENDLES)
  // Wait for the counts, because they decide the order of the tiles, which must not change while the person taps.
  if (!isFetched && !isError) return null
  return (
    <View testID="sub-fendles">
      {view === 'list' ? (
        shown.map((fendle) => <SubFendleRow key={fendle.id} fendle={fendle} />)
      ) : (
        <FendleTileRows
          // Packed separately, so that the first tiles stay in place when the others appear.
          rows={[shown.slice(0, INITIAL_FENDLES), shown.slice(INITIAL_FENDLES)].flatMap((part) =>
            packTiles(
              part.map(({ id, itemCount }) => ({ id, itemCount: itemCount ?? 0, size: 'S' })),
            ),
          )}
          renderTile={(id, look) => {
            const index = shown.findIndex((fendle) => fendle.id === id)
            return <FendleTile fendle={at(shown, index)} pigment={pigment} {...look} />
          }}
        />
      )}
      {shown.length < fendles.length && (
        <PlainPressable target="row" onPress={() => setShowsAll(true)} style={styles.all}>
          <AppText type="subhead">{`All ${count(fendles.length, 'fendle')}`}</AppText>
        </PlainPressable>
      )}
    </View>
  )
}

function SubFendleRow({ fendle }: { fendle: Fendle & { itemCount: number | null } }) {
  const { color } = useTheme()
  const { id, name, icon: emoji, itemCount } = fendle
  return (
    <PlainPressable
      target="row"
      role="link"
      aria-label={itemCount === null ? name : `${name}, ${count(itemCount, 'note')}`}
      onPress={() => openFendle(id)}
      testID={`fendle-row-${id}`}
      style={styles.row}
    >
      {emoji && <AppText type="subhead">{emoji}</AppText>}
      <AppText type="name" numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
      <AppText type="footnote" tabular color={color.secondary}>
        {itemCount === null ? '' : numberWording(itemCount)}
      </AppText>
      <CaretRightIcon color={color.secondary} size={icon.caret} />
      <RowSeparator color={color.hairline} left={space.s2} right={space.s2} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    ...focusRingSpace,
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
  },
  name: { flex: 1 },
  all: { ...focusRingSpace, minHeight: layout.rowDense, justifyContent: 'center' },
})
