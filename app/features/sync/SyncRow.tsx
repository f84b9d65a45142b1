import { SyncIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useNow } from '../../base/dates/useNow'
import { openPage } from '../../base/frame/navigation/openPage'
import { syncedAgoUpdateTimes } from '../../base/library/lastSynced'
import { useStatus } from '../../base/library/useClient'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { useSyncRowMeta } from './syncReads'
import { freshnessLine } from './syncScreenState'

export function SyncRow({ last }: SettingsRowProps) {
  const { danger } = useTheme().color
  const library = useStatus()
  const { lastSyncedAt } = library
  const now = useNow(lastSyncedAt === null ? [] : syncedAgoUpdateTimes(lastSyncedAt))
  const meta = useSyncRowMeta()
  return (
    <SettingsLinkRow
      glyph={SyncIcon}
      pigment="azure"
      title="Sync"
      fact={freshnessLine(library, now)}
      trailing={meta?.text}
      trailingColor={meta?.emphatic ? danger : undefined}
      last={last}
      onPress={() => openPage('/settings/sync')}
    />
  )
}
