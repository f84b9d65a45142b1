import { ACTION } from '@fendles/core/wording/action'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openCatchUp } from '../../base/frame/navigation/openCatchUp'
import { PlannedShape } from '../../parts/librarian/PlannedShape'
import { useSuggestionsWaiting } from '../../parts/librarian/suggestions/useSuggestionsWaiting'
import { WaitingCard } from '../../parts/librarian/suggestions/WaitingCard'
import { waitingBlock } from './waitingBlock'

/** The number of decisions that are waiting, with a button that opens them. */
export function Waiting() {
  const { secondary } = useTheme().color
  const waiting = useSuggestionsWaiting()
  const { headline, detail, hasAny, canRetry } = waitingBlock(waiting)
  return (
    <>
      {hasAny ? (
        <WaitingCard
          row={{ title: headline, detail, count: null }}
          onPress={openCatchUp}
          testID="waiting"
        />
      ) : (
        <Card extra={styles.card} testID="waiting">
          <AppText type="headline">{headline}</AppText>
          {detail !== '' && (
            <AppText type="footnote" color={secondary}>
              {detail}
            </AppText>
          )}
          {canRetry && (
            <View style={styles.retry}>
              <Button kind="secondary" label={ACTION.tryAgain} onPress={waiting.retry} />
            </View>
          )}
        </Card>
      )}
      {waiting.plans.map((plan) => (
        <PlannedShape key={plan.id} plan={plan} />
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 2 },
  retry: { alignItems: 'flex-start', marginTop: space.s2 },
})
