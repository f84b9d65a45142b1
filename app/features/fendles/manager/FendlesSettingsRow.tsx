import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { numberWording } from '@fendles/core/wording/count'
import { FendlesIcon } from '@fendles/design/glyphs/icons'

export function FendlesSettingsRow({ last }: SettingsRowProps) {
  const { data: tree, isFetched } = useFendleTree()
  // The Inbox doesn't count, because nobody has created it.
  const created = [...tree.byId.values()].filter((fendle) => !isInboxFendle(fendle))
  return (
    <SettingsLinkRow
      glyph={FendlesIcon}
      pigment="plum"
      title="Fendles"
      trailing={isFetched ? numberWording(created.length) : undefined}
      last={last}
      onPress={() => openPage('/settings/fendles')}
    />
  )
}
