import { ProofreadIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../../base/frame/navigation/openPage'
import { buildNumber } from '../../base/platform/updates/appBuild'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { appUpdates } from './appUpdates'
import { settingsRunningLine } from './testBuildRows'

export function TestBuildsRow({ last }: SettingsRowProps) {
  const info = appUpdates?.channel.running() ?? { kind: 'main' }
  return (
    <SettingsLinkRow
      glyph={ProofreadIcon}
      pigment="moss"
      title="Test builds"
      fact={settingsRunningLine(info, buildNumber)}
      last={last}
      onPress={() => openPage('/settings/pull-requests')}
    />
  )
}
