import { AppText, HeaderControl } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { Ground } from '@fendles/design/Ground'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { ThemeProvider, useTheme } from '@fendles/design/theme/useTheme'
import { useLocalSearchParams } from 'expo-router'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { leaveScreen } from '../base/frame/navigation/leaveScreen'

const CARDS = Array.from({ length: 12 }, (_, index) => index + 1)

/** A screen that opens on top of another one, either with its own background or with the app's shared background. */
export function PushPage() {
  const { mode, mood, ground } = useLocalSearchParams<Record<'mode' | 'mood' | 'ground', string>>()
  const ownGround = ground === 'own'
  return (
    <ThemeProvider
      mode={mode === 'dark' ? 'dark' : 'light'}
      groundTarget={mood === 'meadow' || mood === 'plain' ? mood : 'dawn'}
    >
      {ownGround && <Ground />}
      <Cards ownGround={ownGround} />
    </ThemeProvider>
  )
}

function Cards({ ownGround }: { ownGround: boolean }) {
  const insets = useSafeAreaInsets()
  const { tertiary } = useTheme().color
  const line = ownGround
    ? 'This screen painted its own two gradients and its own grain.'
    : 'This screen painted nothing; the app’s one canvas is behind it.'
  return (
    <ScrollView contentContainerStyle={[styles.column, { paddingTop: insets.top + 8 }]}>
      <View style={styles.header}>
        <HeaderControl
          glyph={CaretLeftIcon}
          label="Back"
          onPress={() => leaveScreen('/dev/gallery')}
        />
        <AppText type="largeTitle" role="heading">
          {ownGround ? 'Own canvas' : 'Root canvas'}
        </AppText>
      </View>
      {CARDS.map((number) => (
        <Card key={number}>
          <AppText type="headline">{`Card ${number}`}</AppText>
          <AppText type="footnote" color={tertiary}>
            {line}
          </AppText>
        </Card>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  column: { paddingHorizontal: 16, paddingBottom: 16, gap: 12 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
