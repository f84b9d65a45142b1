import { NO_COLOUR_HEX, readStoredFendleColour } from '@fendles/core/fendles/colour'
import { AppText, SheetShell } from '@fendles/design'
import { stationSwatches } from '@fendles/design/colour/fendleColour'
import { SwatchRow } from '@fendles/design/fendles/SwatchRow'
import { pigments } from '@fendles/design/pigments'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { type Fendle, useFendleTree } from '../fendleReads'
import { NothingChosenRow } from './NothingChosenRow'
import { OwnFendleColour } from './OwnFendleColour'
import { useEditFendle } from './useEditFendle'

type Props = { fendle: Fendle; visible: boolean; onClose(): void }

export function FendleColourSheet({ fendle, visible, onClose }: Props) {
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      draggable={false}
      backdropAccessibilityLabel="Close the colour picker"
    >
      <SheetShell
        variant="editor"
        title="Colour"
        headerAction={{ label: 'Done', onPress: onClose }}
        testID="fendle-colour"
      >
        <Choices fendle={fendle} />
      </SheetShell>
    </AppSheet>
  )
}

function Choices({ fendle }: { fendle: Fendle }) {
  const { secondary } = useTheme().color
  const { data: tree } = useFendleTree()
  const { colour } = useEditFendle()
  const others = tree.childrenOf(null).filter(({ id }) => id !== fendle.id)
  const swatches = stationSwatches(others.flatMap(({ color }) => color ?? []))
  const stored = readStoredFendleColour(fendle.color)
  const isNone = stored.kind === 'none'
  const chosen = isNone || stored.paint.custom !== null ? null : stored.paint.station
  const choose = (color: string) => void colour(fendle, color)
  return (
    <>
      <View style={styles.stations}>
        <AppText type="footnote" color={secondary}>
          Everything in {fendle.name} gets a tint of this colour. A dot marks colours that other
          fendles use.
        </AppText>
        <SwatchRow
          options={swatches.map(({ station }) => station)}
          usedColors={swatches.filter(({ taken }) => taken).map(({ station }) => station)}
          selected={chosen}
          onChoose={(station) => choose(pigments[station].fill)}
          testID="fendle-stations"
        />
      </View>
      <NothingChosenRow title="No colour" chosen={isNone} onPress={() => choose(NO_COLOUR_HEX)} />
      <SectionLabel label="Your own" />
      <OwnFendleColour key={fendle.color} fendle={fendle} others={others} onUse={choose} />
    </>
  )
}

const styles = StyleSheet.create({
  stations: { gap: space.s4, paddingHorizontal: layout.gutter, paddingVertical: space.s3 },
})
