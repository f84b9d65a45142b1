import { useFendleTree, usePinned } from '@fendles/app/parts/fendles/fendleReads'
import { AppText } from '@fendles/design'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PinnedCard } from './PinnedCard'
import { pinnedCardView } from './pinnedCardView'

export function PinnedRow() {
  const { data: pins } = usePinned()
  const { data: tree } = useFendleTree()
  if (pins.length === 0) return null
  return (
    <View testID="pinned-row" style={styles.section}>
      <AppText type="footnote" role="heading" aria-level={2} style={styles.title}>
        Pinned
      </AppText>
      <SideStrip
        keyboardShouldPersistTaps="handled"
        style={styles.strip}
        contentContainerStyle={styles.cards}
      >
        {pins.map((pin) => {
          const card = pinnedCardView(pin, tree)
          return <PinnedCard key={`${card.kind}:${card.id}`} card={card} />
        })}
      </SideStrip>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: 6, paddingBottom: space.s2 },
  title: { paddingHorizontal: layout.gutter },
  // Makes up for the padding above the cards.
  strip: { marginTop: -space.s1 },
  // The padding leaves room for the shadows and the keyboard focus ring.
  cards: {
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingTop: space.s1,
    paddingBottom: space.s2,
  },
})
