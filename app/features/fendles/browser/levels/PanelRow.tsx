import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import { AppText } from '@fendles/design'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { icon, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER, textStyle } from '@fendles/design/type/typeScale'
import { StyleSheet, View } from 'react-native'
import type { PanelPaint } from './panelPaint'

const TITLE_LINE = textStyle('callout').lineHeight

type Props = {
  glyph?: Glyph
  /** The address of the thing's picture on our server. Null shows the icon in the same space, so that titles align. */
  cover?: string | null
  title: string
  meta?: string
  label: string
  paint: PanelPaint
  onPress(): void
  testID?: string
}

/** A note, task or other thing in the preview of a fendle. */
export function PanelRow({ glyph: Drawing, cover, title, meta, label, paint, ...press }: Props) {
  const titleLine = TITLE_LINE * Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER)
  const smallIcon = Drawing && <Drawing color={paint.secondary} size={icon.caret} />
  return (
    <PlainPressable
      target="row"
      aria-label={label}
      {...press}
      style={[styles.row, { outlineColor: paint.ink }]}
    >
      <View style={styles.line}>
        {cover !== undefined && (
          <View style={[styles.cover, { backgroundColor: paint.placeholder }]}>
            <PagePicture url={cover} fallback={smallIcon} />
          </View>
        )}
        {cover === undefined && smallIcon && (
          <View style={[styles.glyph, { height: titleLine }]}>{smallIcon}</View>
        )}
        <View style={styles.text}>
          <AppText type="callout" color={paint.ink} numberOfLines={2}>
            {title}
          </AppText>
          {meta !== undefined && (
            <AppText type="footnote" color={paint.secondary} numberOfLines={1}>
              {meta}
            </AppText>
          )}
        </View>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    width: '100%',
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: space.s4,
    paddingVertical: 6,
  },
  line: { flexDirection: 'row', gap: space.s2 },
  glyph: { justifyContent: 'center' },
  cover: {
    width: 32,
    aspectRatio: 2 / 3,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 3,
    overflow: 'hidden',
  },
  text: { flex: 1 },
})
