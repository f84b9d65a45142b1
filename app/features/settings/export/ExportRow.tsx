import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { ExportIcon } from '@fendles/design/glyphs/icons'
import { type ExportPhase, isExportBusy } from './exportScreenState'
import { useLibraryExport } from './useLibraryExport'

export function ExportRow({ last }: SettingsRowProps) {
  const { phase } = useLibraryExport()
  return (
    <SettingsLinkRow
      glyph={ExportIcon}
      pigment="jade"
      title="Export everything"
      fact="Your whole library as files"
      trailing={exportStateWording(phase)}
      last={last}
      onPress={() => openPage('/settings/export')}
    />
  )
}

function exportStateWording(phase: ExportPhase): string | undefined {
  if (isExportBusy(phase)) return 'Exporting…'
  return phase.kind === 'error' && !phase.savedExport ? 'Not exported' : undefined
}
