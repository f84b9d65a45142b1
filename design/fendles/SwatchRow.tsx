import { StyleSheet, View } from 'react-native'
import { CheckIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { type PigmentName, pigments } from '../pigments'
import { useTheme } from '../theme/useTheme'
import { size, space } from '../tokens'

type Props = {
  options: readonly PigmentName[]
  selected?: PigmentName | null
  /** Marked with a dot. */
  usedColors?: readonly PigmentName[]
  onChoose(pigment: PigmentName): void
  testID?: string
}

const PER_ROW = 6
const RING_ROOM = 4
const ROW_WIDTH = PER_ROW * size.swatch + (PER_ROW - 1) * (space.s3 + 2 * RING_ROOM)

export function SwatchRow({ options, testID, ...choice }: Props) {
  return (
    <View role="radiogroup" aria-label="Fendle colour" testID={testID} style={styles.group}>
      {inRows(options).map((row) => (
        <View key={row[0]} style={[styles.row, { maxWidth: ROW_WIDTH }]}>
          {row.map((pigment) => (
            <Swatch key={pigment} pigment={pigment} {...choice} />
          ))}
          {/* Fills up a shorter row, so that its swatches align with those above. */}
          {Array.from({ length: PER_ROW - row.length }, (_, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: all placeholders are the same
            <View key={index} style={styles.noDisc} />
          ))}
        </View>
      ))}
    </View>
  )
}

type SwatchProps = Pick<Props, 'selected' | 'usedColors' | 'onChoose'> & { pigment: PigmentName }

function Swatch({ pigment, selected, usedColors = [], onChoose }: SwatchProps) {
  const { sheet } = useTheme().color
  const { fill } = pigments[pigment]
  const isSelected = pigment === selected
  const isTaken = usedColors.includes(pigment)
  const ring = { borderColor: fill, backgroundColor: sheet }
  const choose = () => onChoose(pigment)
  return (
    <PlainPressable
      target="still"
      onPress={choose}
      role="radio"
      aria-checked={isSelected}
      aria-label={isTaken ? `${pigment}, in use` : pigment}
      style={[styles.target, isSelected && ring]}
    >
      <View style={[styles.disc, { backgroundColor: fill }]}>
        {isSelected && <CheckIcon color="#FFFFFF" size={Math.round(size.swatch / 2)} />}
        {isTaken && <View style={styles.taken} />}
      </View>
    </PlainPressable>
  )
}

function inRows<Option>(options: readonly Option[]): Option[][] {
  const rows = Math.ceil(options.length / PER_ROW)
  return Array.from({ length: rows }, (_, row) => options.slice(row * PER_ROW, (row + 1) * PER_ROW))
}

const styles = StyleSheet.create({
  group: { gap: space.s3 },
  // On a narrow screen, the swatches are closer together.
  row: { flexDirection: 'row', justifyContent: 'space-between' },
  noDisc: { width: size.swatch },
  target: {
    width: size.swatch + 2 * RING_ROOM,
    height: size.swatch + 2 * RING_ROOM,
    // The ring uses the gap between the swatches.
    margin: -RING_ROOM,
    borderRadius: size.swatch / 2 + RING_ROOM,
    borderWidth: 2,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: {
    width: size.swatch,
    height: size.swatch,
    borderRadius: size.swatch / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  taken: {
    position: 'absolute',
    bottom: 4,
    width: 4,
    height: 4,
    borderRadius: 2,
    backgroundColor: 'rgba(255,255,255,0.7)',
  },
})
