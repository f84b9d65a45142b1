import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'
import { ConsequenceActionPill, type ConsequencePill } from './ConsequenceActionPill'
import { CONSEQUENCE_HEADLINE, consequenceSheetLayout } from './consequenceSheetGeometry'
import { SheetScrollRegion } from './SheetScrollRegion'
import { SheetSurface } from './SheetSurface'
import { SCROLL_BOTTOM_PAD, SHEET_SAFE_BOTTOM } from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Props = {
  headline?: string
  /** The lines that the headline may take; the sheet keeps room for all of them. */
  headlineLines?: number
  /** The exact height of the body. */
  contentHeight: number
  children: ReactNode
  /** From top to bottom; their labels differ. */
  pills?: ConsequencePill[]
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** The frame of a question or short menu whose answer changes something. */
export function ConsequenceSheetShell(props: Props) {
  const { headline, headlineLines = 1, contentHeight, children, pills = [], style, testID } = props
  const paint = sheetPaint(useV2Theme())
  const layout = consequenceSheetLayout({
    contentHeight,
    headlineLines: headline ? headlineLines : 0,
    pillCount: pills.length,
  })
  return (
    <SheetSurface height={layout.height} style={style} testID={testID}>
      {headline && (
        <AppText
          role="heading"
          numberOfLines={headlineLines}
          style={[styles.headline, { color: paint.ink }]}
        >
          {headline}
        </AppText>
      )}
      <SheetScrollRegion
        scrolls={layout.scrolls}
        style={styles.body}
        contentStyle={styles.bodyContent}
      >
        {children}
      </SheetScrollRegion>
      {pills.length > 0 && (
        <View style={[styles.band, { borderTopColor: paint.hairline }]}>
          {pills.map((pill, index) => (
            <ConsequenceActionPill key={pill.label} pill={pill} first={index === 0} />
          ))}
        </View>
      )}
      <View style={styles.safeBottom} />
    </SheetSurface>
  )
}

const styles = StyleSheet.create({
  headline: {
    fontFamily: families.chivoExtraBold,
    fontSize: CONSEQUENCE_HEADLINE.fontSize,
    lineHeight: CONSEQUENCE_HEADLINE.lineHeight,
    letterSpacing: CONSEQUENCE_HEADLINE.letterSpacing,
    marginTop: CONSEQUENCE_HEADLINE.topPad,
    marginBottom: CONSEQUENCE_HEADLINE.bottomPad,
    marginHorizontal: grid.margin,
  },
  body: { flex: 1 },
  bodyContent: { paddingBottom: SCROLL_BOTTOM_PAD },
  band: { alignSelf: 'stretch', borderTopWidth: 1 },
  safeBottom: { height: SHEET_SAFE_BOTTOM },
})
