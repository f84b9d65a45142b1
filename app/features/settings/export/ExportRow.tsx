import { ExportIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { SettingsLinkRow } from '../../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'
import { isExportBusy } from './exportScreenState'
import { useLibraryExport } from './useLibraryExport'

export function ExportRow({ last }: SettingsRowProps) {
  const { phase } = useLibraryExport()
  return (
    <SettingsLinkRow
      glyph={ExportIcon}
      pigment="jade"
      title="Export everything"
      fact="Your whole library as files"
      trailing={isExportBusy(phase) ? 'Exporting…' : undefined}
      last={last}
      onPress={() => router.push('/settings/export')}
    />
  )
}
