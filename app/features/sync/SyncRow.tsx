import { AppText, Row } from '@fendles/design'
import { SyncIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { router } from 'expo-router'
import { SettingsGlyph } from '../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { useSyncRowMeta } from './syncReads'

export function SyncRow({ last }: SettingsRowProps) {
  const { danger, secondary } = useTheme().color
  const meta = useSyncRowMeta()
  return (
    <Row
      lead={<SettingsGlyph glyph={SyncIcon} pigment="azure" />}
      title="Sync"
      trailingSlot={
        meta && (
          <AppText type="footnote" color={meta.emphatic ? danger : secondary}>
            {meta.text}
          </AppText>
        )
      }
      chevron
      last={last}
      onPress={() => router.push('/settings/sync')}
    />
  )
}
