import { ConnectionsIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { openPage } from '../../base/frame/navigation/openPage'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { type ConnectionState, NEEDS_ATTENTION, needsAttention } from './connectionState'
import { useConnectionState } from './useConnectionState'

export function ConnectionsRow({ last }: SettingsRowProps) {
  const { danger } = useTheme().color
  const state = useConnectionState()
  return (
    <SettingsLinkRow
      glyph={ConnectionsIcon}
      pigment="viridian"
      title="Connections"
      trailing={wordingOf(state)}
      trailingColor={needsAttention(state) ? danger : undefined}
      last={last}
      onPress={() => openPage('/settings/connections')}
    />
  )
}

function wordingOf(state: ConnectionState): string | undefined {
  if (needsAttention(state)) return NEEDS_ATTENTION
  if (state.kind === 'loading') return undefined
  return state.kind === 'not_connected' ? 'None' : 'Apple Calendar'
}
