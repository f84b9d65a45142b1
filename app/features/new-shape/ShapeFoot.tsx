import type { PlanState } from '@fendles/core/librarian/planState'
import { newShape } from '@fendles/core/wording/newShape'
import { AppText, Button } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { ProgressBar } from '@fendles/design/lists/ProgressBar'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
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

/** Buttons to use the plan or undo it. Meanwhile, shows the progress, wherever the person has scrolled to. */
export function ShapeFoot({ state, ...actions }: Props) {
  const { color } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const foot = useHeight()
  useFootSignal(foot.height && foot.height + space.s2)
  const content = contentOf(state, actions)
  if (!content) return null
  return (
    <View
      {...foot.props}
      style={[
        styles.band,
        { backgroundColor: color.sheet, borderColor: color.hairline, paddingBottom: bottom },
      ]}
    >
      <View style={styles.column}>{content}</View>
    </View>
  )
}

function contentOf(state: PlanState, { onUse, onSetAside, onPutBack }: Omit<Props, 'state'>) {
  const putBack = <Button kind="tertiary" label="Put everything back" onPress={onPutBack} />
  switch (state.kind) {
    case 'open':
      return (
        <>
          <PrimaryButton label="Use these fendles" onPress={onUse} testID="plan-use" />
          <View style={styles.others}>
            <Button kind="tertiary" label="Set aside" onPress={onSetAside} />
          </View>
        </>
      )
    case 'partial':
      return (
        <>
          <PrimaryButton label="Try the rest again" onPress={onUse} testID="plan-use" />
          <View style={styles.others}>
            <Button kind="tertiary" label="Leave the rest" onPress={onSetAside} />
            {putBack}
          </View>
        </>
      )
    case 'applied':
      return <View style={styles.others}>{putBack}</View>
    case 'applying':
    case 'undoing':
      return <RunProgress {...state} />
    default:
      return null
  }
}

function RunProgress({ phrase, fraction }: { phrase: string; fraction: number | null }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.progress} testID="plan-run">
      <Animated.View style={useWorkingBreath(true)}>
        <AppText type="body" aria-live="polite">
          {phrase}
        </AppText>
      </Animated.View>
      <ProgressBar fraction={fraction ?? 0} />
      <AppText type="callout" color={secondary}>
        {newShape.prose.goesOn}
      </AppText>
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
  progress: { gap: space.s2, paddingBottom: space.s2 },
  others: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
})
