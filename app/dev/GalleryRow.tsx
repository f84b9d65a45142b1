import { SlidersIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../base/frame/navigation/openPage'
import { SettingsLinkRow } from '../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../parts/settings/rows/SettingsRowProps'

/** Phones have no address bar: this is their way to the developers' pages. */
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
