import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'

const glyphs: Partial<Record<ThingKind, Glyph>> = kindGlyphs

type Props = { kind: ThingKind | null; color: string; size: number }

export function KindMark({ kind, color, size }: Props) {
  const KindGlyph = (kind && glyphs[kind]) ?? kindGlyphs.note
  return <KindGlyph color={color} size={size} />
}
