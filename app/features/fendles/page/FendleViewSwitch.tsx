import { BlocksViewIcon, ListViewIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { FendleView } from './useFendleView'

const views = {
  blocks: { label: 'Blocks view', Icon: BlocksViewIcon },
  list: { label: 'List view', Icon: ListViewIcon },
} as const

type Props = { view: FendleView | null; onSelect(view: FendleView): void }

export function FendleViewSwitch({ view, onSelect }: Props) {
  const { ink, tertiary } = useTheme().color
  return (
    <View role="tablist" aria-label="How this fendle is drawn" style={styles.segments}>
      {(['blocks', 'list'] as const).map((segment) => {
        const { label, Icon } = views[segment]
        const isChosen = segment === view
        return (
          <PlainPressable
            key={segment}
            target="chip"
            haptic="chipToggle"
            role="tab"
            aria-selected={isChosen}
            aria-label={label}
            onPress={() => onSelect(segment)}
            testID={`fendle-view-${segment}`}
            style={styles.segment}
          >
            <Icon color={isChosen ? ink : tertiary} size={icon.row} />
          </PlainPressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  segments: { flexDirection: 'row' },
  segment: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
