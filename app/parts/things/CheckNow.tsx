import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from '../documents/documentStyles'
import type { CheckPhase } from './freshness'

type Props = {
  phase: CheckPhase
  /** The age of the information, its source, or both. */
  note: string | null
  label?: string
  spokenLabel?: string
  /** Undefined if the information can't be looked up again. */
  onCheck?(): void
}

export function CheckNow({ phase, note, label = 'Check now', spokenLabel, onCheck }: Props) {
  const { secondary } = useTheme().color
  const isChecking = phase === 'checking'
  return (
    <View style={[documentStyles.margins, styles.line]}>
      <AppText type="footnote" color={secondary} style={styles.note}>
        {note}
      </AppText>
      {onCheck && (
        <ActionPill
          label={isChecking ? 'Checking…' : label}
          accessibilityLabel={isChecking ? undefined : spokenLabel}
          busy={isChecking}
          onPress={onCheck}
          testID="check-now"
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s3, marginTop: space.s2 },
  note: { flex: 1 },
})
