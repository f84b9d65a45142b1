import { SlidersIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../base/frame/navigation/openPage'
import { SettingsLinkRow } from '../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../parts/settings/rows/SettingsRowProps'

/** Phones need this row to open the developer pages, because they have no address bar. */
export function GalleryRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={SlidersIcon}
      pigment="plum"
      title="Gallery"
      fact="Design and developers’ pages"
      last={last}
      onPress={() => openPage('/dev/gallery')}
    />
  )
}
