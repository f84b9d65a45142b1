import { SyncIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useNow } from '../../base/dates/useNow'
import { openPage } from '../../base/frame/navigation/openPage'
import { lastSyncedLine, syncedAgoUpdateTimes } from '../../base/library/lastSynced'
import { useStatus } from '../../base/library/useClient'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { useSyncRowMeta } from './syncReads'

export function SyncRow({ last }: SettingsRowProps) {
  const { danger } = useTheme().color
  const { lastSyncedAt } = useStatus()
  const now = useNow(lastSyncedAt === null ? [] : syncedAgoUpdateTimes(lastSyncedAt))
  const meta = useSyncRowMeta()
  return (
    <SettingsLinkRow
      glyph={SyncIcon}
      pigment="azure"
      title="Sync"
      fact={lastSyncedLine(lastSyncedAt, now)}
      trailing={meta?.text}
      trailingColor={meta?.emphatic ? danger : undefined}
      last={last}
      onPress={() => openPage('/settings/sync')}
    />
  )
}
