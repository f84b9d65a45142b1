import type { SsoProvider } from '@fendles/core/wire/signIn'
import { PillButton } from '@fendles/design/controls/PillButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { AppleMark, GoogleMark } from './ProviderMarks'

type Props = { disabled: boolean; onProvider(provider: SsoProvider): void; onEmail(): void }

export function ProviderButtons({ disabled, onProvider, onEmail }: Props) {
  const { color, card } = useTheme()
  const strong = { fill: color.ink, label: color.ground }
  const quiet = { fill: card.backgroundColor, label: color.ink, edge: color.hairline }
  return (
    <View style={styles.column}>
      <PillButton
        label="Continue with Apple"
        lead={<AppleMark color={strong.label} />}
        paint={strong}
        disabled={disabled}
        onPress={() => onProvider('apple')}
      />
      <PillButton
        label="Continue with Google"
        lead={<GoogleMark />}
        paint={quiet}
        disabled={disabled}
        onPress={() => onProvider('google')}
      />
      <PillButton label="Continue with email" paint={quiet} disabled={disabled} onPress={onEmail} />
    </View>
  )
}

const styles = StyleSheet.create({ column: { gap: space.s3 } })
