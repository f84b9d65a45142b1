import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { RECENTLY_DELETED_DAYS } from '@fendles/core/wire/recentlyDeleted'
import { DeleteIcon } from '@fendles/design/glyphs/icons'

export function RecentlyDeletedRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={DeleteIcon}
      pigment="carmine"
      title="Recently deleted"
      fact={`Kept for ${RECENTLY_DELETED_DAYS} days`}
      last={last}
      onPress={() => openPage('/settings/recently-deleted')}
    />
  )
}
