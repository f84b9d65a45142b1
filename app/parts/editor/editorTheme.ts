import type { EditorFont, EditorTheme } from '@fendles/core/editor-messages/phoneMessages'
import { base64OfBytes } from '@fendles/core/values/base64'
import type { Theme } from '@fendles/design/theme/theme'
import { DESIGN_FONTS } from '@fendles/design/type/designFonts'
import { Asset } from 'expo-asset'

export function editorTheme({ mode, color }: Pick<Theme, 'mode' | 'color'>): EditorTheme {
  const { ink, secondary, tertiary, accent, accentSoft, onAccent, ground, well, hairline, danger } =
    color
  const colors = {
    ink,
    secondary,
    tertiary,
    accent,
    accentSoft,
    onAccent,
    ground,
    well,
    hairline,
    danger,
  }
  return { type: 'theme', mode, colors }
}

const FACES = [
  { family: 'text', weight: 400, italic: false, face: DESIGN_FONTS.InstrumentSans_400Regular },
  {
    family: 'text',
    weight: 400,
    italic: true,
    face: DESIGN_FONTS.InstrumentSans_400Regular_Italic,
  },
  { family: 'text', weight: 600, italic: false, face: DESIGN_FONTS.InstrumentSans_600SemiBold },
  { family: 'text', weight: 700, italic: false, face: DESIGN_FONTS.InstrumentSans_700Bold },
  { family: 'title', weight: 800, italic: false, face: DESIGN_FONTS.Chivo_800ExtraBold },
] as const

let fonts: Promise<EditorFont[]> | undefined

/** The fonts for the editor's page, which has no network access to load them. */
export function editorFonts(): Promise<EditorFont[]> {
  fonts ??= Promise.all(
    FACES.map(async ({ face, ...font }) => {
      const asset = await Asset.fromModule(face).downloadAsync()
      const file = await fetch(asset.localUri ?? asset.uri)
      return { ...font, data: base64OfBytes(new Uint8Array(await file.arrayBuffer())) }
    }),
  )
  // In browsers, loading can fail without a network. The next call tries again.
  fonts.catch(() => {
    fonts = undefined
  })
  return fonts
}
