import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useFendleTree, usePinned } from '@fendles/app/parts/fendles/fendleReads'
import { AppText } from '@fendles/design'
import { FendlesIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { cardSurface, tintedSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type PinnedCardView, pinnedCardView } from './pinnedCardView'

export function PinnedRow() {
  const { data: pins } = usePinned()
  const { data: tree } = useFendleTree()
  if (pins.length === 0) return null
  return (
    <View testID="pinned-row" style={styles.section}>
      <AppText type="footnote" role="heading" aria-level={2} style={styles.heading}>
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

const kinds = {
  fendle: { glyph: FendlesIcon, open: openFendle },
  note: { glyph: NotesKindIcon, open: openNote },
}

function PinnedCard({ card }: { card: PinnedCardView }) {
  const { kind, id, title, pigment, label } = card
  const { glyph: KindGlyph, open } = kinds[kind]
  const theme = useTheme()
  return (
    <SurfacePressable
      role="link"
      aria-label={label}
      onPress={() => open(id)}
      testID={`pinned-${kind}-${id}`}
      frame={styles.frame}
      surface={(isPressed) => [
        styles.card,
        pigment ? tintedSurface(theme, pigment) : cardSurface(theme, { isPressed }),
      ]}
    >
      <AppText type="name" numberOfLines={2} style={styles.title}>
        {title}
      </AppText>
      <View aria-hidden style={styles.glyph}>
        <KindGlyph color={theme.color.secondary} size={icon.caret} />
      </View>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  section: { gap: 6, paddingBottom: space.s2 },
  heading: { paddingHorizontal: layout.gutter },
  // Makes up for the padding above the cards.
  strip: { marginTop: -space.s1 },
  // The padding leaves room for the shadows and the keyboard focus ring.
  cards: {
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingTop: space.s1,
    paddingBottom: space.s2,
  },
  frame: { width: 148 },
  card: {
    flexGrow: 1,
    minHeight: 60,
    flexDirection: 'row',
    gap: 6,
    padding: 10,
    borderRadius: radius.md,
  },
  title: { flex: 1 },
  // Aligns the icon with the first line of the title.
  glyph: { marginTop: 3 },
})
