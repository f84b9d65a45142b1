import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { AppText } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { router } from 'expo-router'
import { useFendleTree } from '../../../parts/fendles/fendleReads'
import { SettingsLinkRow } from '../../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

export function FendlesRow({ last }: SettingsRowProps) {
  const { secondary } = useTheme().color
  const { data: tree, isFetched } = useFendleTree()
  // The Inbox is there without anyone having made it.
  const own = [...tree.byId.values()].filter((fendle) => !isInboxFendle(fendle))
  return (
    <SettingsLinkRow
      glyph={FendlesIcon}
      pigment="plum"
      title="Fendles"
      trailingSlot={
        isFetched && (
          <AppText type="footnote" color={secondary}>
            {own.length}
          </AppText>
        )
      }
      last={last}
      onPress={() => router.push('/settings/fendles')}
    />
  )
}
