import { AppText, Row } from '@fendles/design'
import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type Fendle, useFendleTree } from '../fendleReads'
import { useEditFendle } from './useEditFendle'

export function OrderRow({ fendle }: { fendle: Fendle }) {
  const { data: tree } = useFendleTree()
  const { secondary } = useTheme().color
  const { moveBy } = useEditFendle()
  const siblings = tree.childrenOf(fendle.parentId)
  const index = siblings.findIndex(({ id }) => id === fendle.id)
  if (siblings.length < 2) return null
  return (
    <Row
      title="Order"
      trailingSlot={
        <View style={styles.steps}>
          <AppText type="footnote" color={secondary}>
            {index + 1} of {siblings.length}
          </AppText>
          <Step
            label="Move up"
            disabled={index === 0}
            turned
            onPress={() => void moveBy(fendle, 'up')}
          />
          <Step
            label="Move down"
            disabled={index === siblings.length - 1}
            onPress={() => void moveBy(fendle, 'down')}
          />
        </View>
      }
    />
  )
}

type StepProps = { label: string; disabled: boolean; turned?: boolean; onPress(): void }

function Step({ label, disabled, turned, onPress }: StepProps) {
  const { accent, stone } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={styles.step}
    >
      <View style={turned && styles.turned}>
        <CaretDownIcon color={disabled ? stone : accent} size={icon.row} />
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  steps: { flexDirection: 'row', alignItems: 'center', marginRight: -space.s2 },
  step: {
    width: size.control + 8,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
  },
  turned: { transform: [{ rotate: '180deg' }] },
})
