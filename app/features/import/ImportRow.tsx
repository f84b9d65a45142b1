import { count } from '@fendles/core/wording/count'
import { ImportIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { useWaitingImport } from './importReads'

export function ImportRow({ last }: SettingsRowProps) {
  const waiting = useWaitingImport()
  return (
    <SettingsLinkRow
      glyph={ImportIcon}
      pigment="ochre"
      title="Import"
      fact={
        waiting ? `${count(waiting.counts.staged, 'note')} to look over` : 'Notes from elsewhere'
      }
      last={last}
      onPress={() => router.push('/settings/import')}
    />
  )
}
