import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { StepText } from '@fendles/app/parts/recipes/shown/StepText'
import { stepAmountText } from '@fendles/core/recipes/shown/stepWords'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { TickMark } from '@fendles/design/controls/TickMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import type { CookStep } from './cookSteps'

type Props = {
  step: CookStep
  clip: ReactNode
  timer: ReactNode
}

/** Screens this wide always show large text, because tablets are further away than phones. */
const MIN_TABLET_WIDTH = 700
/** On phones, only short steps are large, and only if the screen is at least this wide. */
const LARGE_ON_PHONE = { width: 360, characters: 90 }

export function CookStepPage({ step, clip, timer }: Props) {
  const { width } = useWindowDimensions()
  const characterCount = step.parts.reduce((sum, { text }) => sum + text.length, 0)
  const isLarge =
    width >= MIN_TABLET_WIDTH ||
    (width >= LARGE_ON_PHONE.width && characterCount <= LARGE_ON_PHONE.characters)
  return (
    <ScrollView
      scrollsToTop={false}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.page}
    >
      {clip}
      <StepText
        parts={step.parts}
        type={isLarge ? 'distantLarge' : 'distant'}
        testID="cook-step-text"
      />
      {step.amounts.length > 0 && (
        <View style={styles.amounts} testID="cook-amounts">
          {step.amounts.map((used) => (
            <UsedAmount key={used.useId} used={used} />
          ))}
        </View>
      )}
      {timer}
    </ScrollView>
  )
}

function UsedAmount({ used }: { used: CookStep['amounts'][number] }) {
  const theme = useTheme()
  const { tertiary, accent } = theme.color
  const { amount, name, isTicked } = used
  return (
    <View
      accessible
      aria-label={stepAmountText(used) + (isTicked ? ', done' : '')}
      style={styles.used}
    >
      {isTicked && (
        <View style={[styles.tick, { backgroundColor: accent }]}>
          <TickMark checked />
        </View>
      )}
      <AppText type="distantNote" color={isTicked ? tertiary : undefined} style={styles.text}>
        {amount !== '' && (
          <AppText
            style={styles.amount}
            color={isTicked ? tertiary : recipePaint(theme).amount}
          >{`${amount} `}</AppText>
        )}
        {amount === '' ? startWithCapital(name) : name}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    width: '100%',
    maxWidth: RECIPE_LAYOUT.cookWidth,
    alignSelf: 'center',
    gap: space.s6,
    paddingHorizontal: space.s4,
    paddingTop: space.s4,
    paddingBottom: space.s8,
  },
  amounts: { gap: space.s1 },
  used: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  tick: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  text: { flexShrink: 1 },
  amount: { fontFamily: families.sansSemiBold },
})
