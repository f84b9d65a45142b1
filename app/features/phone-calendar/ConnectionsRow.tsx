import { ConnectionsIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { needsAttention } from './connectionState'
import { NeedsAttention } from './NeedsAttention'
import { useConnectionState } from './useConnectionState'

/** Leads to the connections, and says if one of them needs the person. */
export function ConnectionsRow({ last }: SettingsRowProps) {
  const state = useConnectionState()
  const isConnected = state.kind !== 'loading' && state.kind !== 'not_connected'
  return (
    <SettingsLinkRow
      glyph={ConnectionsIcon}
      pigment="viridian"
      title="Connections"
      trailing={isConnected ? 'Apple Calendar' : undefined}
      trailingSlot={needsAttention(state) ? <NeedsAttention /> : undefined}
      last={last}
      onPress={() => router.push('/settings/connections')}
    />
  )
}
