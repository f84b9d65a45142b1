import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { AppText } from '@fendles/design'
import { FendlesIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { cardSurface, tintedSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { PinnedCardView } from './pinnedCardView'

const kinds = {
  fendle: { glyph: FendlesIcon, open: openFendle },
  note: { glyph: NotesKindIcon, open: openNote },
}

export function PinnedCard({ card }: { card: PinnedCardView }) {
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
