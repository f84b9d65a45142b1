import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import type { RereadLine } from '@fendles/app/parts/recipes/shown/readingStatus'
import { CARRY_WORDING } from '@fendles/core/recipes/service/carryWording'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { DismissX } from '@fendles/design/messages/DismissX'
import { useBreathing, useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'

type Props = {
  reread: RereadLine
  onTryAgain(): void
  onSeeThem(): void
  onDismiss(): void
}

/** Shows that a recipe is being read again, then whether the person's changes were kept. */
export function RereadBand({ reread, onTryAgain, onSeeThem, onDismiss }: Props) {
  const { secondary, tertiary, well } = useTheme().color
  const isReading = reread.kind === 'reading'
  const breathing = useBreathing(useSkeletonBreath(isReading))
  const notice = reread.kind === 'notice' ? reread.notice : null
  const canTryAgain = reread.kind === 'failed' || notice?.kind === 'carry_failed'
  return (
    <View
      testID="recipe-reread"
      style={[documentStyles.margins, styles.note, { backgroundColor: well }]}
    >
      <View style={styles.content}>
        <Animated.View style={[styles.text, breathing]}>
          <AppText type={RECIPE_TYPE.stateLine} color={secondary} aria-live="polite">
            {reread.kind === 'notice' ? reread.notice.text : reread.line}
          </AppText>
        </Animated.View>
        {canTryAgain && (
          <ActionPill
            accent
            label={CARRY_WORDING.tryAgain}
            onPress={onTryAgain}
            testID="reread-try"
          />
        )}
        {notice?.kind === 'carried_some' && (
          <ActionPill
            accent
            label={CARRY_WORDING.seeThem}
            onPress={onSeeThem}
            testID="reread-see"
          />
        )}
      </View>
      {!isReading && notice?.kind !== 'carry_failed' && (
        <DismissX
          label={CARRY_WORDING.hide}
          color={tertiary}
          onPress={onDismiss}
          testID="reread-dismiss"
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  note: {
    marginTop: space.s4,
    minHeight: layout.rowMin,
    flexDirection: 'row',
    gap: space.s2,
    paddingHorizontal: space.s4,
    paddingVertical: space.s2,
    borderRadius: radius.lg,
  },
  content: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: space.s3,
  },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 160, paddingVertical: space.s1 },
})
