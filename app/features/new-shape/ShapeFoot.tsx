import type { PlanState } from '@fendles/core/librarian/planState'
import { Button } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useFootSignal } from '../../base/frame/chrome/footSignal'
import { screenColumn } from '../../base/frame/chrome/screenColumn'
import { useHeight } from '../../base/frame/chrome/useHeight'

type Props = {
  state: PlanState
  onUse(): void
  onSetAside(): void
  onPutBack(): void
}

export function ShapeFoot({ state: { kind }, onUse, onSetAside, onPutBack }: Props) {
  const { color } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const foot = useHeight()
  useFootSignal(foot.height)
  if (kind !== 'open' && kind !== 'partial' && kind !== 'applied') return null
  return (
    <View
      {...foot.props}
      style={[
        styles.band,
        { backgroundColor: color.sheet, borderColor: color.hairline, paddingBottom: bottom },
      ]}
    >
      <View style={styles.column}>
        {kind !== 'applied' && (
          <PrimaryButton
            label={kind === 'open' ? 'Use these fendles' : 'Try the rest again'}
            onPress={onUse}
            testID="plan-use"
          />
        )}
        <View style={styles.others}>
          {kind !== 'applied' && (
            <Button
              kind="tertiary"
              label={kind === 'open' ? 'Set aside' : 'Leave the rest'}
              onPress={onSetAside}
            />
          )}
          {kind !== 'open' && (
            <Button kind="tertiary" label="Put everything back" onPress={onPutBack} />
          )}
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  band: { borderTopWidth: 1 },
  column: {
    ...screenColumn,
    gap: space.s1,
    paddingHorizontal: layout.gutter,
    paddingTop: space.s3,
    paddingBottom: space.s2,
  },
  others: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
})
