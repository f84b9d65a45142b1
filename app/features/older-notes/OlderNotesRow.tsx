import { PageSourceIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../../base/frame/navigation/openPage'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { OLDER_NOTES_WORDING as wording } from './olderNotesWording'

export function OlderNotesRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={PageSourceIcon}
      pigment="copper"
      title={wording.rowTitle}
      fact={wording.rowDetail}
      last={last}
      onPress={() => openPage('/settings/older-notes')}
    />
  )
}
