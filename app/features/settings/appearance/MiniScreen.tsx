import { Ground } from '@fendles/design/Ground'
import type { GroundTarget } from '@fendles/design/grounds'
import type { ThemeMode } from '@fendles/design/palettes'
import { cardSurface } from '@fendles/design/surfaces'
import { ThemeProvider, useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

type Props = { mode?: ThemeMode; ground?: GroundTarget }

/** A small preview of the app in another mode or with another background. */
export function MiniScreen({ mode, ground }: Props) {
  const { hairlineOnCard } = useTheme().color
  return (
    <View aria-hidden style={[styles.screen, { borderColor: hairlineOnCard }]}>
      <ThemeProvider mode={mode} groundTarget={ground}>
        <Page />
      </ThemeProvider>
    </View>
  )
}

function Page() {
  const theme = useTheme()
  const { ink, accent, stone } = theme.color
  return (
    <View style={styles.page}>
      <Ground />
      <View style={[styles.title, { backgroundColor: ink }]} />
      {LINE_WIDTHS.map((width) => (
        <View key={width} style={[styles.card, cardSurface(theme)]}>
          <View style={[styles.mark, { backgroundColor: accent }]} />
          <View style={[styles.line, { width, backgroundColor: stone }]} />
        </View>
      ))}
    </View>
  )
}

const LINE_WIDTHS = ['64%', '48%'] as const

const styles = StyleSheet.create({
  screen: { flex: 1, borderWidth: 1, borderRadius: 10, overflow: 'hidden' },
  page: { flex: 1, gap: 5, paddingTop: 12, paddingHorizontal: 7 },
  title: { width: '52%', height: 5, marginBottom: 2, borderRadius: 3 },
  card: {
    height: 15,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 4,
    borderRadius: 5,
  },
  mark: { width: 5, height: 5, borderRadius: 3 },
  line: { height: 3, borderRadius: 2 },
})
