import { AppText, Button } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { screenColumn } from './chrome/screenColumn'

type Props = {
  headline: string
  line: string
  actions: { label: string; isBusy?: boolean; onPress(): void }[]
}

/** Replaces a screen that can't be shown. */
export function GateView({ headline, line, actions: [main, ...others] }: Props) {
  const { secondary } = useTheme().color
  const insets = useSafeAreaInsets()
  return (
    <ScrollView
      contentContainerStyle={[
        styles.column,
        { paddingTop: insets.top + space.s8, paddingBottom: insets.bottom + space.s8 },
      ]}
    >
      <AppText type="title" role="heading">
        {headline}
      </AppText>
      <AppText type="callout" color={secondary}>
        {line}
      </AppText>
      <View style={styles.actions}>
        {main && (
          <PrimaryButton
            label={main.label}
            disabled={main.isBusy}
            busy={main.isBusy}
            onPress={main.onPress}
          />
        )}
        {others.map(({ label, onPress }) => (
          <Button key={label} kind="tertiary" label={label} onPress={onPress} />
        ))}
      </View>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  column: {
    ...screenColumn,
    flexGrow: 1,
    justifyContent: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
  },
  actions: { marginTop: space.s5, gap: space.s2 },
})
