import type { DesignTheme } from '@fendles/design/theme/designTheme'
import type { ComponentType } from 'react'
import { ColourPage } from './pages/ColourPage'
import { GlyphsPage } from './pages/GlyphsPage'
import { TypePage } from './pages/TypePage'

export type GalleryPageProps = {
  theme: DesignTheme
  /** Shows what a sample answered, for instance "sheet row: Events". */
  report(words: string): void
}

export type GalleryPage = { id: string; title: string; Page: ComponentType<GalleryPageProps> }

export const galleryPages: GalleryPage[] = [
  { id: 'type', title: 'Type', Page: TypePage },
  { id: 'colour', title: 'Colour', Page: ColourPage },
  { id: 'glyphs', title: 'Glyphs', Page: GlyphsPage },
]
