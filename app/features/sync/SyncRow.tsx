import { AppText } from '@fendles/design'
import { SyncIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { router } from 'expo-router'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { useSyncRowMeta } from './syncReads'

export function SyncRow({ last }: SettingsRowProps) {
  const { danger, secondary } = useTheme().color
  const meta = useSyncRowMeta()
  return (
    <SettingsLinkRow
      glyph={SyncIcon}
      pigment="azure"
      title="Sync"
      trailingSlot={
        meta && (
          <AppText type="footnote" color={meta.emphatic ? danger : secondary}>
            {meta.text}
          </AppText>
        )
      }
      last={last}
      onPress={() => router.push('/settings/sync')}
    />
  )
}
