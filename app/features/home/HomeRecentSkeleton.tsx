import { AppText } from '@fendles/design'
import { SkeletonBar } from '@fendles/design/skeleton/SkeletonShape'
import { type Breath, useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { NOTE_LARGE_CARD, RECENT_CARD_GAP } from './NoteLargeCard'

const TITLE_WIDTHS = ['72%', '54%'] as const

/** `line` says what the app is waiting for. */
export function HomeRecentSkeleton({ line }: { line: string }) {
  const { secondary } = useTheme().color
  const breath = useSkeletonBreath()
  return (
    <View accessible role="progressbar" aria-label={line} testID="recent-skeleton">
      <AppText type="footnote" color={secondary}>
        {line}
      </AppText>
      <View style={styles.cards}>
        {TITLE_WIDTHS.map((width) => (
          <CardPlaceholder key={width} titleWidth={width} breath={breath} />
        ))}
      </View>
    </View>
  )
}

type PlaceholderProps = { titleWidth: (typeof TITLE_WIDTHS)[number]; breath: Breath }

function CardPlaceholder({ titleWidth, breath }: PlaceholderProps) {
  const theme = useTheme()
  return (
    <View style={[styles.card, cardSurface(theme)]}>
      <SkeletonBar breath={breath} width={titleWidth} fontSize={17} />
      <SkeletonBar breath={breath} width="86%" fontSize={15} style={styles.text} />
      <SkeletonBar breath={breath} width="38%" fontSize={13} style={styles.meta} />
    </View>
  )
}

const styles = StyleSheet.create({
  cards: { flexDirection: 'row', gap: RECENT_CARD_GAP, marginTop: space.s4 },
  card: {
    width: NOTE_LARGE_CARD.width,
    minHeight: NOTE_LARGE_CARD.minHeight,
    borderRadius: NOTE_LARGE_CARD.radius,
    padding: NOTE_LARGE_CARD.inset,
  },
  text: { marginTop: space.s3 },
  meta: { marginTop: 'auto' },
})
