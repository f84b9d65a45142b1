import type { RecentNote } from '@fendles/client/reads/recentNotes'
import { AppText } from '@fendles/design'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { layout, space } from '@fendles/design/tokens'
import type { ReactElement } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { screenColumn } from '../frame/chrome/screenColumn'
import type { HomeSectionProps } from './HomeSectionProps'
import { NoteLargeCard } from './NoteLargeCard'
import { NOTE_LARGE_CARD, RECENT_CARD_GAP } from './noteLargeCardShape'
import { recentCardView } from './recentCard'

type Props = HomeSectionProps & { notes: readonly RecentNote[] }

export function RecentNotesRow({ notes, now, tz }: Props) {
  const isWide = useWindowDimensions().width > screenColumn.maxWidth
  if (notes.length === 0) return null
  const Cards = isWide ? CardColumns : CardRow
  return (
    <View style={styles.section}>
      <AppText type="headline" role="heading" aria-level={2}>
        Recent
      </AppText>
      <Cards>
        {notes.map((note) => (
          <NoteLargeCard
            key={note.id}
            card={recentCardView(note, now, tz)}
            pigment={pigmentOfStoredColour(note.fendleColor)}
          />
        ))}
      </Cards>
    </View>
  )
}

type CardsProps = { children: ReactElement[] }

function CardRow({ children }: CardsProps) {
  return (
    <ScrollView
      horizontal
      snapToInterval={NOTE_LARGE_CARD.width + RECENT_CARD_GAP}
      decelerationRate="fast"
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      testID="recent-notes"
      style={styles.toTheEdges}
      contentContainerStyle={styles.row}
    >
      {children.map((card) => (
        <View key={card.key} style={styles.inRow}>
          {card}
        </View>
      ))}
    </ScrollView>
  )
}

/** A mouse can't scroll sideways, and a wide window has room for columns. */
function CardColumns({ children }: CardsProps) {
  return (
    <View testID="recent-notes" style={styles.columns}>
      {[0, 1].map((column) => (
        <View key={column} style={styles.column}>
          {children
            .filter((_card, index) => index % 2 === column)
            .map((card) => (
              <View key={card.key}>{card}</View>
            ))}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: layout.titleGap },
  // With room for the shadows of the cards.
  toTheEdges: { marginHorizontal: -layout.gutter, marginBottom: -space.s4 },
  row: { paddingHorizontal: layout.gutter, paddingBottom: space.s4, gap: RECENT_CARD_GAP },
  inRow: { width: NOTE_LARGE_CARD.width, minHeight: NOTE_LARGE_CARD.minHeight },
  columns: { flexDirection: 'row', gap: RECENT_CARD_GAP },
  column: { flex: 1, gap: RECENT_CARD_GAP },
})
