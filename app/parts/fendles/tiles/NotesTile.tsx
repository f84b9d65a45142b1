import { count, numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { onPigment } from '@fendles/design/pigments'
import { cardSurface, tintedSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

export type TileStyle = {
  minHeight: number
  isWide: boolean
}

type Props = TileStyle & {
  name: string
  /** Null while the count is loading. */
  itemCount: number | null
  noun?: string
  /** Since the person last had the fendle open. */
  newNotes?: number
  pigment: FendlePigment | null
  renderIcon(size: number): ReactNode
  onPress(): void
  testID: string
}

/** From this height on, the icon fits above the name. */
const TALL = 100

export function NotesTile({ minHeight, isWide, name, itemCount, ...props }: Props) {
  const { noun = 'note', newNotes = 0, pigment, renderIcon, onPress, testID } = props
  const theme = useTheme()
  const isTall = minHeight >= TALL
  const spoken = [
    name,
    itemCount !== null && count(itemCount, noun),
    newNotes > 0 && `${newNotes} new`,
  ]
  return (
    <SurfacePressable
      role="link"
      aria-label={spoken.filter(Boolean).join(', ')}
      onPress={onPress}
      testID={testID}
      frame={styles.frame}
      surface={(isPressed) => [
        styles.tile,
        isTall ? styles.tall : styles.low,
        { minHeight },
        pigment ? tintedSurface(theme, pigment) : cardSurface(theme, { isPressed }),
      ]}
    >
      {/* Rendered even without an icon, so that the name stays at the bottom. */}
      {isTall && <View>{renderIcon(32)}</View>}
      <View style={!isTall && styles.beside}>
        <AppText
          type={isTall && isWide ? 'blockTitle' : 'name'}
          numberOfLines={2}
          style={!isWide && hasLongWord(name) && styles.longWord}
        >
          {name}
        </AppText>
        <View style={styles.facts}>
          {!isTall && !isWide && renderIcon(12)}
          {/* No 0, because a fendle without notes can still contain tasks and books. */}
          <AppText type="footnote" color={theme.color.secondary} tabular>
            {itemCount ? numberWording(itemCount) : ''}
          </AppText>
          {newNotes > 0 && (
            <View style={[styles.news, { backgroundColor: pigment?.fill ?? theme.color.accent }]}>
              <AppText type="caption" color={onPigment.title} tabular>
                {`+${numberWording(newNotes)}`}
              </AppText>
            </View>
          )}
        </View>
      </View>
      {!isTall && isWide && renderIcon(26)}
    </SurfacePressable>
  )
}

function hasLongWord(name: string): boolean {
  return name.split(/\s/).some((word) => word.length > 10)
}

const styles = StyleSheet.create({
  frame: { flexGrow: 1 },
  tile: { flexGrow: 1, paddingHorizontal: 12, paddingVertical: 10, borderRadius: radius.lg },
  tall: { justifyContent: 'space-between' },
  low: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  beside: { flex: 1 },
  longWord: { fontSize: 13 },
  facts: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  news: { paddingHorizontal: 6, borderRadius: radius.pill },
})
