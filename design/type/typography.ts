/** The fonts: Chivo mostly for names and titles, Instrument Sans for other text. */
export const families = {
  chivo: 'Chivo_400Regular',
  chivoMedium: 'Chivo_500Medium',
  chivoExtraBold: 'Chivo_800ExtraBold',
  chivoItalic: 'Chivo_400Regular_Italic',
  sans: 'InstrumentSans_400Regular',
  sansMedium: 'InstrumentSans_500Medium',
  sansSemiBold: 'InstrumentSans_600SemiBold',
  sansBold: 'InstrumentSans_700Bold',
  sansItalic: 'InstrumentSans_400Regular_Italic',
} as const

/** 800 for "Chivo_800ExtraBold". Undefined for other fonts than ours. */
export function fontWeightOf(family: string): FontWeight | undefined {
  const [, weight] = /_(\d00)/.exec(family) ?? []
  return weight === undefined ? undefined : (Number(weight) as FontWeight)
}

type FontWeight = 400 | 500 | 600 | 700 | 800

function trackingEm(fontSize: number): number {
  if (fontSize >= 18) return -0.04
  return fontSize >= 13 ? -0.02 : 0
}

/** Letter spacing in points for text of this size. The styles in `typeScale.ts` set their own. */
export function trackingPx(fontSize: number): number {
  return roundToHundredths(trackingEm(fontSize) * fontSize)
}

export function roundToHundredths(value: number): number {
  // Adding 0 turns -0 into 0.
  return Math.round(value * 100) / 100 + 0
}

const countEyebrow = {
  fontFamily: families.sansBold,
  fontSize: 10.5,
  lineHeight: 14,
  letterSpacing: 1.58,
}

export const textStyles = {
  denseRowTitle: {
    fontFamily: families.chivoMedium,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: -0.15,
  },
  displayTitle: {
    fontFamily: families.chivoExtraBold,
    fontSize: 26,
    lineHeight: 32,
    letterSpacing: trackingPx(26),
  },
  /** Small headings and counts. */
  countEyebrow,
  capitalEyebrow: { ...countEyebrow, textTransform: 'uppercase' } as const,
}
