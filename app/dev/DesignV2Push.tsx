import { HeaderControl, V2Text } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { Ground } from '@fendles/design/Ground'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { useV2Theme, V2ThemeProvider } from '@fendles/design/theme/useV2Theme'
import { useLocalSearchParams, useRouter } from 'expo-router'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

const CARDS = Array.from({ length: 12 }, (_, index) => index + 1)

/** A pushed screen that paints a ground of its own, or lets the app's one ground show through. */
export function DesignV2Push() {
  const { mode, mood, ground } = useLocalSearchParams<Record<'mode' | 'mood' | 'ground', string>>()
  const ownGround = ground === 'own'
  return (
    <V2ThemeProvider
      mode={mode === 'dark' ? 'dark' : 'light'}
      groundTarget={mood === 'meadow' || mood === 'plain' ? mood : 'dawn'}
    >
      {ownGround && <Ground />}
      <Cards ownGround={ownGround} />
    </V2ThemeProvider>
  )
}

function Cards({ ownGround }: { ownGround: boolean }) {
  const theme = useV2Theme()
  const router = useRouter()
  const insets = useSafeAreaInsets()
  const { ink, tertiary } = theme.color
  const line = ownGround
    ? 'This screen painted its own two gradients and its own grain.'
    : 'This screen painted nothing; the app’s one canvas is behind it.'
  return (
    <ScrollView contentContainerStyle={[styles.column, { paddingTop: insets.top + 8 }]}>
      <View style={styles.header}>
        <HeaderControl theme={theme} glyph={CaretLeftIcon} label="Back" onPress={router.back} />
        <V2Text style="largeTitle" color={ink} role="heading">
          {ownGround ? 'Own canvas' : 'Root canvas'}
        </V2Text>
      </View>
      {CARDS.map((number) => (
        <Card key={number} theme={theme}>
          <V2Text style="headline" color={ink}>
            {`Card ${number}`}
          </V2Text>
          <V2Text style="footnote" color={tertiary}>
            {line}
          </V2Text>
        </Card>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  column: { paddingHorizontal: 16, paddingBottom: 16, gap: 12 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
